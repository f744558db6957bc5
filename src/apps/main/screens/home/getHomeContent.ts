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
 * Returns the content of the Home page: a guide for the first requirement that isn't met, or the
 * dashboard. Permissions may be missing even after the onboarding, because the user can revoke
 * them.
 */
export function getHomeContent(conditions: HomeConditions): HomeContent {
  if (!conditions.networkEnabled) return "wirelessData";
  if (!conditions.microphoneEnabled) return "microphone";
  if (!conditions.keyboardEnabled) return "keyboard";
  if (!conditions.keyboardFullAccessEnabled) return "fullAccess";
  // Only Android has a system-wide selected keyboard. On iOS, the app can't require one.
  if (IS_ANDROID && !conditions.keyboardActive) return "switchKeyboard";
  return conditions.isOnline ? "dashboard" : "offline";
}
