import { Linking } from "react-native";
import allowMicrophone from "../../../../assets/videos/permission_allow_microphone_android.webm";
import allowMicrophoneMotorola from "../../../../assets/videos/permission_allow_microphone_motorola.webm";
import allowMicrophoneSamsung from "../../../../assets/videos/permission_allow_microphone_samsung.webm";
import enableMicrophone from "../../../../assets/videos/permission_enable_microphone_android.webm";
import enableMicrophoneMotorola from "../../../../assets/videos/permission_enable_microphone_motorola.webm";
import enableMicrophoneSamsung from "../../../../assets/videos/permission_enable_microphone_samsung.webm";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { BoldText } from "../guide/BoldText";
import type { HelpStep } from "../guide/HelpList";
import { PermissionStep, type PermissionStepProps } from "../guide/PermissionStep";
import { selectByBrand } from "../guide/selectByBrand";
import { permissionInfoActions } from "../permissions/permissionInfoActions";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

const REQUEST_VIDEO = selectByBrand({
  samsung: allowMicrophoneSamsung,
  motorola: allowMicrophoneMotorola,
  other: allowMicrophone,
});
const SETTINGS_VIDEO = selectByBrand({
  samsung: enableMicrophoneSamsung,
  motorola: enableMicrophoneMotorola,
  other: enableMicrophone,
});

const DESCRIPTION_CLASS = IS_LARGE_SCREEN
  ? "text-typography-secondary text-xl leading-[30px]"
  : "text-md text-typography-secondary leading-xl";

/**
 * Onboarding step that requests the microphone permission. If the system no longer shows its
 * permission dialog, explains how to grant the permission in the system settings.
 */
export function AllowMicrophoneStep(props: PermissionStepProps) {
  const canRequest = usePermissionInfoState(
    ({ microphoneStatus }) => microphoneStatus === "denied",
  );
  return canRequest ? (
    <RequestMicrophoneStep {...props} />
  ) : (
    <OpenMicrophoneSettingsStep {...props} />
  );
}

function RequestMicrophoneStep(props: PermissionStepProps) {
  const { t } = useTranslation();
  return (
    <PermissionStep
      title={t("permission_access__allow_microphone__title_denied")}
      description={
        <Text className={DESCRIPTION_CLASS}>
          {t("permission_access__android_allow_microphone__description_denied1")} "
          <BoldText>
            {t("permission_access__android_allow_microphone__description_denied2")}
          </BoldText>
          " {t("permission_access__android_allow_microphone__description_denied3")}
        </Text>
      }
      videoSource={REQUEST_VIDEO}
      videoProps={{ enterPictureInPictureOnLeave: false }}
      ctaButtonText={t("permission_access__android_allow_microphone__cta_button")}
      onCtaButtonPress={() =>
        runWithErrorToast(permissionInfoActions.requestMicrophonePermission())
      }
      {...props}
    />
  );
}

function OpenMicrophoneSettingsStep(props: PermissionStepProps) {
  const { t } = useTranslation();
  return (
    <PermissionStep
      title={t("permission_access__allow_microphone__title_enable")}
      description={
        <Text className={DESCRIPTION_CLASS}>
          {t("permission_access__android_allow_microphone__description_enable1")} "
          <BoldText>
            {t("permission_access__android_allow_microphone__description_enable2")}
          </BoldText>
          ".{" "}
        </Text>
      }
      videoSource={SETTINGS_VIDEO}
      helpList={createHelpSteps(t)}
      ctaButtonText={t("permission_access__allow_microphone__help_step4")}
      onCtaButtonPress={() => runWithErrorToast(Linking.openSettings())}
      {...props}
    />
  );
}

function createHelpSteps(t: (key: string) => string): HelpStep[] {
  return [
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step1")}{" "}
          <BoldText>{t("permission_access__allow_microphone__settings")}</BoldText>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step2")}{" "}
          <BoldText>{t("permission_access__allow_microphone__app")}</BoldText> <BreadcrumbArrow />{" "}
          <BoldText>{t("permission_access__allow_microphone__talvoran")}</BoldText>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step3")}{" "}
          <BoldText>{t("permission_access__android_allow_microphone__permissions")}</BoldText>{" "}
          <BreadcrumbArrow />{" "}
          <BoldText>{t("permission_access__android_allow_microphone__name")}</BoldText>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__android_allow_microphone__select")} "
          <BoldText>
            {t("permission_access__android_allow_microphone__select_description")}
          </BoldText>
          "
        </Text>
      ),
    },
    { text: t("permission_access__allow_microphone__help_step5") },
  ];
}

/** Moves the icon down to align it with the surrounding text. */
const ARROW_STYLE = { transform: [{ translateY: 2 }] };
const RTL_ARROW_STYLE = { transform: [...ARROW_STYLE.transform, { scaleX: -1 }] };

/** Breadcrumb arrow between two levels of the system settings. Mirrored in RTL languages. */
function BreadcrumbArrow() {
  const { i18n } = useTranslation();
  const style = i18n.dir() === "rtl" ? RTL_ARROW_STYLE : ARROW_STYLE;
  return <AppIconSet.ArrowRightIcon size="sm" style={style} />;
}
