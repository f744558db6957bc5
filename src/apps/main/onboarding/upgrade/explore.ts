import { playImpact } from "../../../../foundation/playImpact";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { navigationRef } from "../../shell/navigation/navigationRef";
import type { RootRoute } from "../../shell/navigation/RootStackParams";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

/** On from the introduction to what is new. */
export async function explore(): Promise<void> {
  playImpact();
  await appSettingsActions.updateAppSettings({ shouldShowUpgradeIntro: false });
  const routes = ["Init", ...nextPages()].map((name) => ({ name: name as RootRoute }));
  navigationRef.reset({ index: routes.length - 1, routes });
}

/** Over the first page, which leads home. */
function nextPages(): RootRoute[] {
  const phone = usePermissionInfoState.getState();
  const settings = useAppSettingsState.getState();
  const hasPermissions =
    settings.hasAllowPrivate &&
    phone.keyboardEnabled &&
    phone.keyboardFullAccessEnabled &&
    phone.microphoneEnabled;
  if (!hasPermissions) return ["PermissionAccess"];
  return settings.hasFinishOnboarding && settings.completedOnboardingStep ? [] : ["Onboarding"];
}
