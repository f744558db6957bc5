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
import { byBrand } from "../guide/byBrand";
import type { HelpStep } from "../guide/HelpList";
import { PermissionStep, type PermissionStepProps } from "../guide/PermissionStep";
import { Strong } from "../guide/Strong";
import { permissionInfoActions } from "../permissions/permissionInfoActions";
import { usePermissionInfoState } from "../permissions/permissionInfoState";

const ASK_VIDEO = byBrand({
  samsung: allowMicrophoneSamsung,
  motorola: allowMicrophoneMotorola,
  other: allowMicrophone,
});
const SETTINGS_VIDEO = byBrand({
  samsung: enableMicrophoneSamsung,
  motorola: enableMicrophoneMotorola,
  other: enableMicrophone,
});

const DESCRIPTION = IS_LARGE_SCREEN
  ? "text-typography-secondary text-xl leading-[30px]"
  : "text-md text-typography-secondary leading-xl";

/** Asks for the microphone, or shows the way to the settings once asking is no longer possible. */
export function AllowMicrophoneStep(props: PermissionStepProps) {
  const canAsk = usePermissionInfoState(({ microphoneStatus }) => microphoneStatus === "denied");
  return canAsk ? <AskForMicrophone {...props} /> : <EnableMicrophone {...props} />;
}

function AskForMicrophone(props: PermissionStepProps) {
  const { t } = useTranslation();
  return (
    <PermissionStep
      title={t("permission_access__allow_microphone__title_denied")}
      description={
        <Text className={DESCRIPTION}>
          {t("permission_access__android_allow_microphone__description_denied1")} "
          <Strong>{t("permission_access__android_allow_microphone__description_denied2")}</Strong>"{" "}
          {t("permission_access__android_allow_microphone__description_denied3")}
        </Text>
      }
      videoSource={ASK_VIDEO}
      videoProps={{ enterPictureInPictureOnLeave: false }}
      ctaButtonText={t("permission_access__android_allow_microphone__cta_button")}
      onCtaButtonPress={() =>
        runWithErrorToast(permissionInfoActions.requestMicrophonePermission())
      }
      {...props}
    />
  );
}

function EnableMicrophone(props: PermissionStepProps) {
  const { t } = useTranslation();
  return (
    <PermissionStep
      title={t("permission_access__allow_microphone__title_enable")}
      description={
        <Text className={DESCRIPTION}>
          {t("permission_access__android_allow_microphone__description_enable1")} "
          <Strong>{t("permission_access__android_allow_microphone__description_enable2")}</Strong>
          ".{" "}
        </Text>
      }
      videoSource={SETTINGS_VIDEO}
      helpList={helpSteps(t)}
      ctaButtonText={t("permission_access__allow_microphone__help_step4")}
      onCtaButtonPress={() => runWithErrorToast(Linking.openSettings())}
      {...props}
    />
  );
}

function helpSteps(t: (key: string) => string): HelpStep[] {
  return [
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step1")}{" "}
          <Strong>{t("permission_access__allow_microphone__settings")}</Strong>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step2")}{" "}
          <Strong>{t("permission_access__allow_microphone__app")}</Strong> <Onward />{" "}
          <Strong>{t("permission_access__allow_microphone__talvoran")}</Strong>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__allow_microphone__help_step3")}{" "}
          <Strong>{t("permission_access__android_allow_microphone__permissions")}</Strong>{" "}
          <Onward /> <Strong>{t("permission_access__android_allow_microphone__name")}</Strong>
        </Text>
      ),
    },
    {
      text: (
        <Text>
          {t("permission_access__android_allow_microphone__select")} "
          <Strong>{t("permission_access__android_allow_microphone__select_description")}</Strong>"
        </Text>
      ),
    },
    { text: t("permission_access__allow_microphone__help_step5") },
  ];
}

/** Icons stand higher than the letters beside them. */
const ON_THE_LINE = { transform: [{ translateY: 2 }] };
const TO_THE_LEFT = { transform: [...ON_THE_LINE.transform, { scaleX: -1 }] };

/** From one of the system's pages to the next, in the direction of the sentence. */
function Onward() {
  const { i18n } = useTranslation();
  const style = i18n.dir() === "rtl" ? TO_THE_LEFT : ON_THE_LINE;
  return <AppIconSet.ArrowRightIcon size="sm" style={style} />;
}
