import androidImage from "../../../../assets/images/onboarding_switch_keyboard_android.png";
import motorolaImage from "../../../../assets/images/onboarding_switch_keyboard_motorola.png";
import samsungImage from "../../../../assets/images/onboarding_switch_keyboard_samsung.png";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PermissionStep } from "../guide/PermissionStep";
import { selectByBrand } from "../guide/selectByBrand";
import { useOnKeyboardActive } from "./useOnKeyboardActive";

const GUIDE_IMAGE = selectByBrand({
  samsung: samsungImage,
  motorola: motorolaImage,
  other: androidImage,
});

/**
 * Asks the user to select Talvoran as the current keyboard. While it is selected, calls `onFinish`
 * repeatedly until this component unmounts.
 */
export function SwitchKeyboardStep({ onFinish }: { onFinish?(): void }) {
  const { t } = useTranslation();
  useOnKeyboardActive(onFinish);
  return (
    <PermissionStep
      title={t("permission_access__android_setup_keyboard__switch_to_talvoran")}
      description={t("permission_access__android_setup_keyboard__switch_to_talvoran_description")}
      imageSource={GUIDE_IMAGE}
      originalImageSize={{ width: 728, height: 736 }}
      imageContainerClassName="top-0 bottom-auto"
      ctaButtonText={t("permission_access__android_setup_keyboard__switch_keyboard")}
      onCtaButtonPress={() => runWithErrorToast(keyboardStatusService.showKeyboardSwitcher())}
    />
  );
}
