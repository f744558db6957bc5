import type { PermissionState } from "../contract";
import type { Phone } from "../core/Phone";
import { Row } from "./rows";

const PERMISSIONS = [
  { name: "microphone", label: "May record" },
  { name: "notifications", label: "May notify" },
] as const;

const ANSWERS: Record<PermissionState, string> = {
  granted: "Yes",
  denied: "Asks you",
  blocked: "Never",
};

/** What the apps may do on this phone. */
export function PermissionRows({ phone }: { phone: Phone }) {
  return PERMISSIONS.map(({ name, label }) => (
    <Row key={name} label={label}>
      <select
        aria-label={label}
        value={phone.settings.now.permissions[name]}
        onChange={({ target }) =>
          phone.settings.change({ permissions: { [name]: target.value as PermissionState } })
        }
      >
        {Object.entries(ANSWERS).map(([state, answer]) => (
          <option key={state} value={state}>
            {answer}
          </option>
        ))}
      </select>
    </Row>
  ));
}
