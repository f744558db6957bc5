import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import type { RootRouteName } from "../../shell/navigation/RootStackParams";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/** On from the introduction to what is new. */
export async function finishUpgradeIntro(): Promise<void> {
  playHapticFeedback();
  await appSettingsActions.updateAppSettings({ shouldShowUpgradeIntro: false });
  resetNavigation(getNextPage());
}

/** None for whoever is ready: the first page leads home. */
function getNextPage(): RootRouteName | undefined {
  const permissionInfo = usePermissionInfoState.getState();
  const settings = useAppSettingsState.getState();
  const hasPermissions =
    settings.hasAllowPrivate &&
    permissionInfo.keyboardEnabled &&
    permissionInfo.keyboardFullAccessEnabled &&
    permissionInfo.microphoneEnabled;
  if (!hasPermissions) return "PermissionAccess";
  return settings.hasFinishOnboarding && settings.completedOnboardingStep
    ? undefined
    : "Onboarding";
}
