import { useEffect } from "react";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/**
 * Returns the next permission that the user has to grant. Once none is missing, navigates to the
 * next screen.
 */
export function useMissingPermission() {
  const missingPermission = useFirstMissingPermission();
  useEffect(() => {
    if (!missingPermission) openPageAfterPermissions();
  }, [missingPermission]);
  return missingPermission;
}

function useFirstMissingPermission():
  | "private"
  | "microphone"
  | "keyboard"
  | "fullAccess"
  | undefined {
  const hasAllowPrivate = useAppSettingsState((settings) => settings.hasAllowPrivate);
  const permissionInfo = usePermissionInfoState();
  if (!hasAllowPrivate) return "private";
  if (!permissionInfo.microphoneEnabled) return "microphone";
  if (!permissionInfo.keyboardEnabled) return "keyboard";
  return permissionInfo.keyboardFullAccessEnabled ? undefined : "fullAccess";
}

function openPageAfterPermissions(): void {
  const { hasFinishOnboarding } = useAppSettingsState.getState();
  resetNavigation(hasFinishOnboarding ? undefined : "Onboarding");
}
