import { IS_ANDROID } from "../../../../foundation/platformConstants";
import type { PermissionInfoState } from "../../onboarding/permissions/permissionInfoState";

export type HomeContent =
  | "wirelessData"
  | "microphone"
  | "keyboard"
  | "fullAccess"
  | "switchKeyboard"
  | "offline"
  | "dashboard";

type Phone = Pick<
  PermissionInfoState,
  | "networkEnabled"
  | "microphoneEnabled"
  | "keyboardEnabled"
  | "keyboardFullAccessEnabled"
  | "keyboardActive"
> & { isOnline: boolean };

/** What the phone has taken away since the set-up comes first, one thing at a time. */
export function homeContent(phone: Phone): HomeContent {
  if (!phone.networkEnabled) return "wirelessData";
  if (!phone.microphoneEnabled) return "microphone";
  if (!phone.keyboardEnabled) return "keyboard";
  if (!phone.keyboardFullAccessEnabled) return "fullAccess";
  // Elsewhere the keyboard in use is no setting of the phone's.
  if (IS_ANDROID && !phone.keyboardActive) return "switchKeyboard";
  return phone.isOnline ? "dashboard" : "offline";
}
