import type { StyleProp, ViewStyle } from "react-native";
import { View } from "react-native";
import { IS_ANDROID, IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";

interface Props {
  style?: StyleProp<ViewStyle>;
}

interface PlatformOffset {
  /**
   * Offset on Android. It can differ from the one on iOS, because the platforms position inline
   * views differently.
   */
  android: number;
  ios: number;
}

/**
 * Returns a style that moves an inline icon to align it with the surrounding text. React Native
 * places inline views on the text's baseline, which is too high for these icons.
 */
function useInlineIconStyle(
  offsets: Record<"ltr" | "rtl", { offsetY: PlatformOffset; offsetX: PlatformOffset }>,
): ViewStyle {
  const { i18n } = useTranslation();
  const { offsetY, offsetX } = offsets[i18n.dir()];
  const platform = IS_ANDROID ? "android" : "ios";
  return { transform: [{ translateY: offsetY[platform] }, { translateX: offsetX[platform] }] };
}

const createEqualOffset = (offset: number): PlatformOffset => ({ android: offset, ios: offset });

const DICTATE_ICON_OFFSETS = {
  ltr: {
    offsetY: IS_LARGE_SCREEN ? { android: 2, ios: 10 } : { android: 3, ios: 7 },
    offsetX: createEqualOffset(0),
  },
  rtl: {
    offsetY: IS_LARGE_SCREEN ? { android: 2, ios: 7 } : { android: 3, ios: 6 },
    offsetX: { android: 0, ios: IS_LARGE_SCREEN ? -23 : -18 },
  },
};

/** Inline icon of the keyboard's voice button. */
export function KeyboardDictateIcon({ style }: Props) {
  const { t } = useTranslation();
  const inlineStyle = useInlineIconStyle(DICTATE_ICON_OFFSETS);
  const size = IS_LARGE_SCREEN ? { width: 34, height: 26 } : { width: 28, height: 20 };
  return (
    <View
      role="img"
      aria-label={t("permission_access__android_allow_microphone__name")}
      className="items-center justify-center rounded-full bg-primary-main"
      style={[size, inlineStyle, style]}
    >
      <AppIconSet.MicrophoneIcon size={IS_LARGE_SCREEN ? 18 : 16} className="text-background-0" />
    </View>
  );
}

const EDIT_ICON_OFFSETS = {
  ltr: DICTATE_ICON_OFFSETS.ltr,
  rtl: {
    offsetY: IS_LARGE_SCREEN ? { android: 2, ios: 7 } : { android: 3, ios: 5 },
    offsetX: { android: 0, ios: IS_LARGE_SCREEN ? -15 : -10 },
  },
};

/** Inline icon of the keyboard's rewrite button. */
export function KeyboardEditIcon({ style }: Props) {
  const { t } = useTranslation();
  const inlineStyle = useInlineIconStyle(EDIT_ICON_OFFSETS);
  const diameter = IS_LARGE_SCREEN ? 26 : 20;
  return (
    <View
      role="img"
      aria-label={t("onboarding__finish__edit__title")}
      className="items-center justify-center rounded-full border border-outline-main"
      style={[{ width: diameter, height: diameter }, inlineStyle, style]}
    >
      <AppIconSet.RewriteIcon
        size={IS_LARGE_SCREEN ? 18 : 16}
        className="text-typography-secondary"
      />
    </View>
  );
}
