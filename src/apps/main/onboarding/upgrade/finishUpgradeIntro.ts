import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import type { RootRouteName } from "../../shell/navigation/RootStackParams";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/** Closes the intro, and opens the next screen. */
export async function finishUpgradeIntro(): Promise<void> {
  playHapticFeedback();
  await appSettingsActions.updateAppSettings({ shouldShowUpgradeIntro: false });
  resetNavigation(getNextPage());
}

/**
 * Returns the screen that the user has to complete next. If there is none, returns undefined, and
 * `resetNavigation` reopens the `Init` screen, which then opens the main screen.
 */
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
