import picture from "../../../../assets/images/onboarding_switch_keyboard_android.png";
import pictureMotorola from "../../../../assets/images/onboarding_switch_keyboard_motorola.png";
import pictureSamsung from "../../../../assets/images/onboarding_switch_keyboard_samsung.png";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { byBrand } from "../guide/byBrand";
import { PermissionStep } from "../guide/PermissionStep";
import { useKeyboardChosen } from "./useKeyboardChosen";

const PICTURE = byBrand({ samsung: pictureSamsung, motorola: pictureMotorola, other: picture });

/**
 * Asks to choose Talvoran among the phone's keyboards. `onFinish` is called at
 * each look that finds it chosen, until the caller takes the step away.
 */
export function SwitchKeyboardStep({ onFinish }: { onFinish?(): void }) {
  const { t } = useTranslation();
  useKeyboardChosen(onFinish);
  return (
    <PermissionStep
      title={t("permission_access__android_setup_keyboard__switch_to_talvoran")}
      description={t("permission_access__android_setup_keyboard__switch_to_talvoran_description")}
      imageSource={PICTURE}
      originalImageSize={{ width: 728, height: 736 }}
      imageContainerClassName="top-0 bottom-auto"
      ctaButtonText={t("permission_access__android_setup_keyboard__switch_keyboard")}
      onCtaButtonPress={() => runWithErrorToast(keyboardStatusService.showKeyboardSwitcher())}
    />
  );
}
