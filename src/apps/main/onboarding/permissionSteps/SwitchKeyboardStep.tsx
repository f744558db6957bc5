import { useEffect } from "react";
import { AppState, Keyboard } from "react-native";
import picture from "../../../../assets/images/onboarding_switch_keyboard_android.png";
import pictureMotorola from "../../../../assets/images/onboarding_switch_keyboard_motorola.png";
import pictureSamsung from "../../../../assets/images/onboarding_switch_keyboard_samsung.png";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { runAsked } from "../../../../ui/overlays/runAsked";
import { byBrand } from "../guide/byBrand";
import { PermissionStep } from "../guide/PermissionStep";

const PICTURE = byBrand({ samsung: pictureSamsung, motorola: pictureMotorola, other: picture });
const BETWEEN_CHECKS = 1000;

/**
 * Asks to choose Talvoran among the phone's keyboards. `onFinish` is called at
 * each look that finds it chosen, until the caller takes the step away.
 */
export function SwitchKeyboardStep({ onFinish }: { onFinish?(): void }) {
  const { t } = useTranslation();
  useWhileActive(onFinish);
  return (
    <PermissionStep
      title={t("permission_access__android_setup_keyboard__switch_to_talvoran")}
      description={t("permission_access__android_setup_keyboard__switch_to_talvoran_description")}
      imageSource={PICTURE}
      originalImageSize={{ width: 728, height: 736 }}
      imageContainerClassName="top-0 bottom-auto"
      ctaButtonText={t("permission_access__android_setup_keyboard__switch_keyboard")}
      onCtaButtonPress={() => runAsked(keyboardStatusService.showKeyboardSwitcher())}
    />
  );
}

function useWhileActive(onActive?: () => void): void {
  const latest = useLatestRef(onActive);
  useEffect(() => {
    Keyboard.dismiss();
    const check = async () => {
      if (await keyboardStatusService.isKeyboardActive()) latest.current?.();
    };
    runBeside(check());
    const timer = setInterval(() => runBeside(check()), BETWEEN_CHECKS);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") runBeside(check());
    });
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [latest]);
}
