import { useEffect } from "react";
import { Image, Linking } from "react-native";
import settingsIcon from "../../../../assets/images/ios-settings.png";
import switchIcon from "../../../../assets/images/ios-switch.png";
import talvoranIcon from "../../../../assets/images/ios-talvoran.png";
import tapIcon from "../../../../assets/images/ios-tap.png";
import video from "../../../../assets/videos/permission_enable_cellular_data.webm";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { type TranslationOptions, useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { HelpListPoint, type HelpStep } from "../guide/HelpList";
import { PermissionStep, type PermissionStepProps } from "../guide/PermissionStep";
import { permissionInfoActions } from "../permissions/permissionInfoActions";

const PERMISSION_CHECK_INTERVAL_MS = 1000;

/** Onboarding step that asks for network access on iOS. Android apps always have it. */
export function AllowWirelessData(props: PermissionStepProps) {
  const { t } = useTranslation();
  useEffect(() => {
    const checkPermission = () => fireAndForget(permissionInfoActions.checkNetworkPermission());
    const timer = setInterval(checkPermission, PERMISSION_CHECK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
  return (
    <PermissionStep
      title={t("network_access__title")}
      description={t("network_access__description")}
      videoSource={video}
      helpList={createHelpSteps(t)}
      ctaButtonText={t("network_access__continue")}
      onCtaButtonPress={() => runWithErrorToast(openSettings())}
      {...props}
    />
  );
}

async function openSettings(): Promise<void> {
  await Linking.openSettings();
  await appSettingsActions.updateAppSettings({ isRequestNetwork: true });
}

function createHelpSteps(t: (key: string, options?: TranslationOptions) => string): HelpStep[] {
  return [
    {
      icon: <Image source={settingsIcon} />,
      text: t("network_access__step1", { ELEMENT: t("network_access__settings") }),
    },
    {
      icon: <Image source={tapIcon} />,
      text: t("network_access__step2", { ELEMENT: t("network_access__app") }),
    },
    {
      icon: <Image source={talvoranIcon} />,
      text: t("network_access__step3", { ELEMENT: t("network_access__talvoran") }),
    },
    { icon: <Image source={switchIcon} />, text: t("network_access__step4") },
    { icon: <HelpListPoint />, text: t("network_access__step5") },
  ];
}
