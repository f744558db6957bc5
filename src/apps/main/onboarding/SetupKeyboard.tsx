import { Image, useColorScheme, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import androidImage from "../../../assets/images/permission_setup_keyboard_floating_android.webp";
import logo from "../../../assets/images/permission_setup_keyboard_floating_logo.png";
import motorolaImage from "../../../assets/images/permission_setup_keyboard_floating_motorola.webp";
import samsungImage from "../../../assets/images/permission_setup_keyboard_floating_samsung.webp";
import { AppHelperModule } from "../../../foundation/native/AppHelperModule";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../i18n/i18n";
import { Text } from "../../../ui/controls/Text";
import { useDoubleTapGuard } from "../../../ui/controls/useDoubleTapGuard";
import { AppIconSet } from "../../../ui/icons/AppIconSet";
import { darkColors, lightColors } from "../../../ui/theme/colors";
import { selectByBrand } from "./guide/selectByBrand";

const SETTINGS_SWITCH_IMAGE = selectByBrand({
  samsung: samsungImage,
  motorola: motorolaImage,
  other: androidImage,
});

/** Hint that is displayed on top of the system's keyboard settings. Any touch closes it. */
export function SetupKeyboard() {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const isDark = useColorScheme() === "dark";
  const closeOverlay = () => fireAndForget(AppHelperModule.closeOverlayActivity());
  return (
    <View
      accessible
      focusable
      role="button"
      accessibilityHint={t("common__close")}
      onClick={closeOverlay}
      className="flex-1 justify-end p-4"
      style={{ paddingBottom: 16 + bottom }}
      onTouchEnd={useDoubleTapGuard(closeOverlay)}
    >
      <View
        className="gap-4 rounded-3xl p-4"
        style={{ backgroundColor: isDark ? darkColors.primary.disable : lightColors.primary.main }}
      >
        <View className="flex-row items-center justify-between overflow-hidden rounded-2xl bg-background-0">
          <Image source={logo} style={LOGO_SIZE} resizeMode="contain" />
          <Image
            source={SETTINGS_SWITCH_IMAGE}
            style={SETTINGS_SWITCH_IMAGE_SIZE}
            resizeMode="contain"
          />
        </View>
        <View className="flex-row gap-2">
          <AppIconSet.InfoIcon size={16} className="text-background-200" />
          <Text className="shrink text-background-200 text-sm leading-md">
            {t("permission_access__android_setup_keyboard__enable_description")}
          </Text>
        </View>
      </View>
    </View>
  );
}

const LOGO_SIZE = { width: 150, height: 58 };
const SETTINGS_SWITCH_IMAGE_SIZE = { width: 96, height: 58 };
