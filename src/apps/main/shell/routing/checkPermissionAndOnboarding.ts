import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import { userInfoService } from "../../../../services/account/userInfoService";
import { permissionInfoActions } from "../../onboarding/permissions/permissionInfoActions";
import { usePermissionInfoState } from "../../onboarding/permissions/permissionInfoState";
import { getOpenPages } from "../navigation/navigateTo";
import { type InitCheckResult, resolveRoute } from "./resolveRoute";

/** Reads the account, settings and permissions, and determines which screen to open. */
export const checkPermissionAndOnboarding = (): Promise<InitCheckResult> =>
  withRetries(performInitCheck);

async function performInitCheck(): Promise<InitCheckResult> {
  const [isLogin, settings, isSurveySubmitted] = await Promise.all([
    userInfoService.isLogin(),
    appSettingsActions.getAppSettings(),
    onboardingSurveyActions.checkOnboardingSurveySubmitted(),
    refreshPermissions(),
  ]);
  const permissions = usePermissionInfoState.getState();
  return resolveRoute({
    isLogin,
    settings,
    isKeyboardEnabled: permissions.keyboardEnabled && permissions.keyboardFullAccessEnabled,
    isMicrophoneEnabled: permissions.microphoneEnabled,
    isNetworkEnabled: permissions.networkEnabled,
    isSurveySubmitted,
    // Read the open screens last, because they may change during the other checks.
    routes: getOpenPages().map(({ name }) => name),
  });
}

/**
 * Refreshes the permissions. If a check fails, its last known result is used, so that the user
 * isn't stuck on the launch screen.
 */
async function refreshPermissions(): Promise<void> {
  const checks = [
    permissionInfoActions.checkKeyboardPermission(),
    permissionInfoActions.checkMicrophonePermission(),
    permissionInfoActions.checkNetworkPermission(),
    permissionInfoActions.checkNotifications(),
  ];
  for (const check of await Promise.allSettled(checks)) {
    if (check.status === "rejected") reportFailure("A permission check failed:", check.reason);
  }
}
