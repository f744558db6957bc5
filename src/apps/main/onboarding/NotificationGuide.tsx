import { Animated, Image, View } from "react-native";
import iosImage from "../../../assets/images/notification_guide.png";
import androidImage from "../../../assets/images/notification_guide_android.png";
import motorolaImage from "../../../assets/images/notification_guide_motorola.png";
import samsungImage from "../../../assets/images/notification_guide_samsung.png";
import { IS_IOS } from "../../../foundation/platformConstants";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../i18n/i18n";
import { Button } from "../../../ui/controls/button/Button";
import { ButtonText } from "../../../ui/controls/button/ButtonText";
import { Text } from "../../../ui/controls/Text";
import { Backdrop } from "../../../ui/overlays/Backdrop";
import { OverlayWindow } from "../../../ui/overlays/OverlayWindow";
import { runWithErrorToast } from "../../../ui/overlays/runWithErrorToast";
import { selectByBrand } from "./guide/selectByBrand";
import { permissionInfoActions } from "./permissions/permissionInfoActions";

const GUIDE_IMAGE = IS_IOS
  ? iosImage
  : selectByBrand({ samsung: samsungImage, motorola: motorolaImage, other: androidImage });
const GUIDE_IMAGE_STYLE = { width: "100%", height: "auto", aspectRatio: 2 } as const;

/**
 * Dialog that asks once for permission to send notifications. The user has to press one of its two
 * buttons, because the Back button doesn't close it.
 */
export function NotificationGuide({ visible }: { visible: boolean }) {
  const { t } = useTranslation();
  const dismissGuide = () => {
    const change = { hasShowNotificationAlert: true };
    // Close the guide even if the storage is full and the setting can't be stored. Otherwise, the
    // guide would keep blocking the app.
    useAppSettingsState.setState(change);
    runWithErrorToast(appSettingsActions.updateAppSettings(change));
  };
  const enableNotifications = () => {
    dismissGuide();
    runWithErrorToast(permissionInfoActions.requestNotifications());
  };
  return (
    <OverlayWindow isOpen={visible} onRequestClose={() => {}}>
      {(progress) => (
        <View className="flex-1 justify-center px-4">
          <Backdrop progress={progress} opacity={0.6} />
          <Animated.View
            role="alertdialog"
            aria-label={t("home__notification_guide__dont_miss_out")}
            style={{ opacity: progress }}
          >
            <View className="overflow-hidden rounded-2xl bg-background-0">
              <Image source={GUIDE_IMAGE} style={GUIDE_IMAGE_STYLE} />
              <View className="gap-4 p-6">
                <Text
                  role="heading"
                  className="text-center font-bold text-typography-primary text-xl leading-xl"
                >
                  {t("home__notification_guide__dont_miss_out")}
                </Text>
                <Text className="text-center text-sm text-typography-secondary leading-md">
                  {t("home__notification_guide__description")}
                </Text>
                <Button size="xl" className="w-full rounded-full" onPress={enableNotifications}>
                  <ButtonText className="text-md">
                    {t("home__notification_guide__turn_on_button")}
                  </ButtonText>
                </Button>
                <Button
                  size="xl"
                  variant="outline"
                  className="w-full rounded-full border-outline-200"
                  onPress={dismissGuide}
                >
                  <ButtonText className="text-md text-typography-primary">
                    {t("home__notification_guide__maybe_later_button")}
                  </ButtonText>
                </Button>
              </View>
            </View>
          </Animated.View>
        </View>
      )}
    </OverlayWindow>
  );
}
