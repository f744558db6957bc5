import { useEffect } from "react";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/** What is to be asked for now. Once nothing is missing, the exercises open. */
export function useMissingPermission() {
  const missing = useFirstMissing();
  useEffect(() => {
    if (!missing) goOn();
  }, [missing]);
  return missing;
}

function useFirstMissing(): "private" | "microphone" | "keyboard" | "fullAccess" | undefined {
  const hasAllowPrivate = useAppSettingsState((settings) => settings.hasAllowPrivate);
  const phone = usePermissionInfoState();
  if (!hasAllowPrivate) return "private";
  if (!phone.microphoneEnabled) return "microphone";
  if (!phone.keyboardEnabled) return "keyboard";
  return phone.keyboardFullAccessEnabled ? undefined : "fullAccess";
}

function goOn(): void {
  const { hasFinishOnboarding } = useAppSettingsState.getState();
  resetNavigation(hasFinishOnboarding ? undefined : "Onboarding");
}
