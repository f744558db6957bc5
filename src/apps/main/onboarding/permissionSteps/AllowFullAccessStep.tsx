import { Image } from "react-native";
import keyboardIcon from "../../../../assets/images/ios-keyboard.png";
import settingsIcon from "../../../../assets/images/ios-settings.png";
import switchIcon from "../../../../assets/images/ios-switch.png";
import talvoranIcon from "../../../../assets/images/ios-talvoran.png";
import tapIcon from "../../../../assets/images/ios-tap.png";
import video from "../../../../assets/videos/permission_add_keyboard.webm";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { BoldText } from "../guide/BoldText";
import { HelpListPoint, type HelpStep } from "../guide/HelpList";
import { PermissionStep, type PermissionStepProps } from "../guide/PermissionStep";
import { permissionInfoActions } from "../permissions/permissionInfoActions";

/** Onboarding step that asks for Full Access on iOS. Android keyboards always have it. */
export function AllowFullAccessStep(props: PermissionStepProps) {
  const { t } = useTranslation();
  const hasOpenedSettings = useAppSettingsState(({ isRequestFullAccess }) => isRequestFullAccess);
  return (
    <PermissionStep
      title={t("permission_access__allow_full_access__title")}
      description={t("permission_access__allow_full_access__description")}
      videoSource={video}
      helpList={hasOpenedSettings ? createHelpSteps(t) : undefined}
      ctaButtonText={t("permission_access__allow_full_access__cta_button")}
      onCtaButtonPress={() => runWithErrorToast(openSettings())}
      tipButtonText={t("permission_access__allow_full_access__tip_button")}
      tipTitle={t("permission_access__allow_full_access__tip_title")}
      tipDescription={t("permission_access__allow_full_access__tip_description")}
      {...props}
    />
  );
}

async function openSettings(): Promise<void> {
  await permissionInfoActions.requestKeyboardPermission();
  await appSettingsActions.updateAppSettings({ isRequestFullAccess: true });
}

function createHelpSteps(t: (key: string) => string): HelpStep[] {
  return [
    {
      icon: <Image source={settingsIcon} />,
      text: (
        <Text>
          {t("permission_access__allow_full_access__help_step1")}{" "}
          <BoldText>{t("permission_access__allow_full_access__settings")}</BoldText>
        </Text>
      ),
    },
    {
      icon: <Image source={tapIcon} />,
      text: (
        <Text>
          {t("permission_access__allow_full_access__help_step2")}{" "}
          <BoldText>{t("permission_access__allow_full_access__app")}</BoldText>
        </Text>
      ),
    },
    {
      icon: <Image source={talvoranIcon} />,
      text: (
        <Text>
          {t("permission_access__allow_full_access__help_step3")}{" "}
          <BoldText>{t("permission_access__allow_full_access__talvoran")}</BoldText>
        </Text>
      ),
    },
    {
      icon: <Image source={keyboardIcon} />,
      text: t("permission_access__allow_full_access__help_step4"),
    },
    {
      icon: <Image source={switchIcon} />,
      text: t("permission_access__allow_full_access__help_step5"),
    },
    {
      icon: <Image source={switchIcon} />,
      text: t("permission_access__allow_full_access__help_step6"),
    },
    { icon: <HelpListPoint />, text: t("permission_access__allow_full_access__help_step7") },
  ];
}
