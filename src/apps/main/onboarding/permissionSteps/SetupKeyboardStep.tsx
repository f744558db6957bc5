import { useState } from "react";
import addKeyboard from "../../../../assets/videos/permission_add_keyboard_android.webm";
import addKeyboardMotorola from "../../../../assets/videos/permission_add_keyboard_motorola.webm";
import addKeyboardSamsung from "../../../../assets/videos/permission_add_keyboard_samsung.webm";
import { useTranslation } from "../../../../i18n/i18n";
import { PermissionStep, type PermissionStepProps } from "../guide/PermissionStep";
import { selectByBrand } from "../guide/selectByBrand";
import { useKeyboardSetup } from "./useKeyboardSetup";

const GUIDE_VIDEO = selectByBrand({
  samsung: addKeyboardSamsung,
  motorola: addKeyboardMotorola,
  other: addKeyboard,
});

/** Asks the user to enable the keyboard in the system settings. */
export function SetupKeyboardStep(props: PermissionStepProps) {
  const { t } = useTranslation();
  const [videoKey, setVideoKey] = useState(0);
  const openSettings = useKeyboardSetup(() => setVideoKey((key) => key + 1));
  return (
    <PermissionStep
      title={t("permission_access__setup_keyboard__title")}
      description={t("permission_access__setup_keyboard__description")}
      videoSource={GUIDE_VIDEO}
      videoProps={{ enterPictureInPictureOnLeave: false }}
      videoKey={videoKey}
      ctaButtonText={t("permission_access__android_setup_keyboard__cta_button")}
      onCtaButtonPress={openSettings}
      {...props}
    />
  );
}
