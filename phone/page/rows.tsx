import type { ReactNode } from "react";
import { keepFocus } from "./keepFocus";

export function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="row">
      <span>{label}</span>
      {children}
    </div>
  );
}

export function Switch(props: { label: string; on: boolean; set: (on: boolean) => void }) {
  return (
    <Row label={props.label}>
      <button
        type="button"
        role="switch"
        aria-checked={props.on}
        aria-label={props.label}
        onMouseDown={keepFocus}
        onClick={() => props.set(!props.on)}
      />
    </Row>
  );
}
