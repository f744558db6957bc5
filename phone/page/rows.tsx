import type { MouseEvent, ReactNode } from "react";

/** A control beside the phone must not take the focus from the field being written in. */
export const keepFocus = (event: MouseEvent) => event.preventDefault();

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
