import type { PermissionState } from "../contract";
import type { Phone } from "../core/Phone";
import { DrawerRow } from "./drawerRows";

const PERMISSIONS = [
  { name: "microphone", label: "Record audio" },
  { name: "notifications", label: "Show notifications" },
] as const;

const STATE_LABELS: Record<PermissionState, string> = {
  granted: "Allowed",
  denied: "Ask",
  blocked: "Blocked",
};

/** Lets the user change the permissions of the apps. */
export function PermissionRows({ phone }: { phone: Phone }) {
  return PERMISSIONS.map(({ name, label }) => (
    <DrawerRow key={name} label={label}>
      <select
        aria-label={label}
        value={phone.settings.current.permissions[name]}
        onChange={({ target }) =>
          phone.settings.update({ permissions: { [name]: target.value as PermissionState } })
        }
      >
        {Object.entries(STATE_LABELS).map(([state, stateLabel]) => (
          <option key={state} value={state}>
            {stateLabel}
          </option>
        ))}
      </select>
    </DrawerRow>
  ));
}
