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

/**
 * Returns what the Home page displays: a guide for the first missing condition, or the dashboard.
 * The user may have revoked permissions since the onboarding.
 */
export function getHomeContent(conditions: HomeConditions): HomeContent {
  if (!conditions.networkEnabled) return "wirelessData";
  if (!conditions.microphoneEnabled) return "microphone";
  if (!conditions.keyboardEnabled) return "keyboard";
  if (!conditions.keyboardFullAccessEnabled) return "fullAccess";
  // Only on Android is the selected keyboard a system setting.
  if (IS_ANDROID && !conditions.keyboardActive) return "switchKeyboard";
  return conditions.isOnline ? "dashboard" : "offline";
}
