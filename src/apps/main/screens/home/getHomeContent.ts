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

type HomeConditions = Pick<
  PermissionInfoState,
  | "networkEnabled"
  | "microphoneEnabled"
  | "keyboardEnabled"
  | "keyboardFullAccessEnabled"
  | "keyboardActive"
> & { isOnline: boolean };

/** What the phone has taken away since the set-up comes first, one thing at a time. */
export function getHomeContent(conditions: HomeConditions): HomeContent {
  if (!conditions.networkEnabled) return "wirelessData";
  if (!conditions.microphoneEnabled) return "microphone";
  if (!conditions.keyboardEnabled) return "keyboard";
  if (!conditions.keyboardFullAccessEnabled) return "fullAccess";
  // Elsewhere the keyboard in use is no setting of the phone's.
  if (IS_ANDROID && !conditions.keyboardActive) return "switchKeyboard";
  return conditions.isOnline ? "dashboard" : "offline";
}
