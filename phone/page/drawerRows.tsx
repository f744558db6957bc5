import type { ReactNode } from "react";
import { keepFocus } from "./keepFocus";

export function DrawerRow({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    <div className="row">
      <span>{label}</span>
      {children}
    </div>
  );
}

interface SwitchProps {
  label: string;
  /** Why the switch has been turned off automatically. Empty if there was no error. */
  errorMessage?: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

export function DrawerSwitch({ label, errorMessage, isOn, onChange }: SwitchProps) {
  return (
    <DrawerRow
      label={
        <>
          {label}
          {errorMessage !== undefined && <small role="status">{errorMessage}</small>}
        </>
      }
    >
      <button
        type="button"
        role="switch"
        aria-checked={isOn}
        aria-label={label}
        onMouseDown={keepFocus}
        onClick={() => onChange(!isOn)}
      />
    </DrawerRow>
  );
}
