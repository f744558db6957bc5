import type { PermissionState } from "../contract";
import type { Phone } from "../core/Phone";
import { DrawerRow } from "./drawerRows";

const PERMISSIONS = [
  { name: "microphone", label: "May record" },
  { name: "notifications", label: "May notify" },
] as const;

const STATE_LABELS: Record<PermissionState, string> = {
  granted: "Yes",
  denied: "Asks you",
  blocked: "Never",
};

/** What the apps may do on this phone. */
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
