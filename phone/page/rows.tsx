import type { ReactNode } from "react";
import { keepFocus } from "./keepFocus";

export function Row({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    <div className="row">
      <span>{label}</span>
      {children}
    </div>
  );
}

interface SwitchProps {
  label: string;
  /** Why it has gone off by itself. */
  trouble?: string;
  on: boolean;
  set: (on: boolean) => void;
}

export function Switch({ label, trouble, on, set }: SwitchProps) {
  return (
    <Row
      label={
        <>
          {label}
          {trouble !== undefined && <small role="status">{trouble}</small>}
        </>
      }
    >
      <button
        type="button"
        role="switch"
        aria-checked={on}
        aria-label={label}
        onMouseDown={keepFocus}
        onClick={() => set(!on)}
      />
    </Row>
  );
}
