import { playImpact } from "../../../../foundation/playImpact";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import type { RootRoute } from "../../shell/navigation/RootStackParams";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/** On from the introduction to what is new. */
export async function explore(): Promise<void> {
  playImpact();
  await appSettingsActions.updateAppSettings({ shouldShowUpgradeIntro: false });
  resetNavigation(nextPage());
}

/** None for whoever is ready: the first page leads home. */
function nextPage(): RootRoute | undefined {
  const phone = usePermissionInfoState.getState();
  const settings = useAppSettingsState.getState();
  const hasPermissions =
    settings.hasAllowPrivate &&
    phone.keyboardEnabled &&
    phone.keyboardFullAccessEnabled &&
    phone.microphoneEnabled;
  if (!hasPermissions) return "PermissionAccess";
  return settings.hasFinishOnboarding && settings.completedOnboardingStep
    ? undefined
    : "Onboarding";
}
