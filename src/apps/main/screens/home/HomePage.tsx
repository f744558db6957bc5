import { type ReactNode, useEffect } from "react";
import { AppState } from "react-native";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { userUsageActions } from "../../../../services/account/usage/userUsageState";
import { userInfoService } from "../../../../services/account/userInfoService";
import { networkInfoService } from "../../../../services/api/networkInfoService";
import { useIsOnline } from "../../../../services/api/useIsOnline";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { OnboardingProvider } from "../../onboarding/guide/OnboardingProvider";
import { NotificationGuide } from "../../onboarding/NotificationGuide";
import { AllowWirelessData } from "../../onboarding/network/AllowWirelessData";
import { NetworkDisconnect } from "../../onboarding/network/NetworkDisconnect";
import { AllowFullAccessStep } from "../../onboarding/permissionSteps/AllowFullAccessStep";
import { AllowMicrophoneStep } from "../../onboarding/permissionSteps/AllowMicrophoneStep";
import { SetupKeyboardStep } from "../../onboarding/permissionSteps/SetupKeyboardStep";
import { SwitchKeyboardStep } from "../../onboarding/permissionSteps/SwitchKeyboardStep";
import {
  permissionInfoActions,
  REQUIRES_NOTIFICATION_PERMISSION,
} from "../../onboarding/permissions/permissionInfoActions";
import { usePermissionInfoState } from "../../onboarding/permissions/permissionInfoState";
import { Dashboard } from "./Dashboard";
import { getHomeContent, type HomeContent } from "./getHomeContent";

const SETUP_GUIDES: Record<Exclude<HomeContent, "dashboard">, () => ReactNode> = {
  wirelessData: () => <AllowWirelessData />,
  microphone: () => <AllowMicrophoneStep />,
  keyboard: () => <SetupKeyboardStep />,
  fullAccess: () => <AllowFullAccessStep />,
  switchKeyboard: () => (
    <SwitchKeyboardStep
      onFinish={() => fireAndForget(permissionInfoActions.checkKeyboardPermission())}
    />
  ),
  offline: () => <NetworkDisconnect />,
};

/**
 * Home page: displays the user's usage, or a guide if a permission or other requirement is missing.
 */
export function HomePage() {
  const permissions = usePermissionInfoState();
  const isOnline = useIsOnline();
  const hasAnsweredNotificationGuide = useAppSettingsState(
    (state) => state.hasShowNotificationAlert,
  );
  const isNotificationGuideVisible =
    !hasAnsweredNotificationGuide &&
    permissions.notificationStatus === "denied" &&
    REQUIRES_NOTIFICATION_PERMISSION;
  const content = getHomeContent({ ...permissions, isOnline });
  useRefreshUsageOnForeground();
  return (
    <>
      {content === "dashboard" ? (
        <Dashboard isCovered={isNotificationGuideVisible} />
      ) : (
        <OnboardingProvider>
          <PageContainer disableBottomEdge className="bg-background-0">
            {SETUP_GUIDES[content]()}
          </PageContainer>
        </OnboardingProvider>
      )}
      <NotificationGuide visible={isNotificationGuideVisible} />
    </>
  );
}

function useRefreshUsageOnForeground(): void {
  useEffect(() => {
    const refreshUsage = () => fireAndForget(userUsageActions.refreshUserUsage());
    refreshUsage();
    fireAndForget(userInfoService.syncOnboardingStatus());
    const subscriptions = [
      AppState.addEventListener("change", (state) => {
        if (state === "active") refreshUsage();
      }),
      networkInfoService.addListener("onNetworkConnected", refreshUsage),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}
