import { Linking } from "react-native";
import androidVideo from "../../../../assets/videos/permission_no_internet_connection_android.webm";
import motorolaVideo from "../../../../assets/videos/permission_no_internet_connection_motorola.webm";
import samsungVideo from "../../../../assets/videos/permission_no_internet_connection_samsung.webm";
import { useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PermissionStep } from "../guide/PermissionStep";
import { selectByBrand } from "../guide/selectByBrand";

const GUIDE_VIDEO = selectByBrand({
  samsung: samsungVideo,
  motorola: motorolaVideo,
  other: androidVideo,
});

/** Tells the user that the device is offline, and offers to open the network settings. */
export function NetworkDisconnect() {
  const { t } = useTranslation();
  return (
    <PermissionStep
      title={t("home__network_disconnect__title")}
      description={t("home__network_disconnect__description")}
      videoSource={GUIDE_VIDEO}
      ctaButtonText={t("home__android_network_disconnect__cta_button")}
      onCtaButtonPress={() => runWithErrorToast(openNetworkSettings())}
    />
  );
}

async function openNetworkSettings(): Promise<void> {
  await Linking.sendIntent("android.settings.WIFI_SETTINGS").catch(() => Linking.openSettings());
}
