import type { StyleProp, ViewStyle } from "react-native";
import { View } from "react-native";
import { IS_ANDROID, IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";

interface Props {
  style?: StyleProp<ViewStyle>;
}

interface Place {
  /** The other platform moves them by other steps. */
  android: number;
  ios: number;
}

/** A view stands on the line of its sentence: it has to come down among the letters. */
function useInlinePlace(places: Record<"ltr" | "rtl", { down: Place; aside: Place }>): ViewStyle {
  const { i18n } = useTranslation();
  const { down, aside } = places[i18n.dir()];
  const platform = IS_ANDROID ? "android" : "ios";
  return { transform: [{ translateY: down[platform] }, { translateX: aside[platform] }] };
}

const both = (points: number): Place => ({ android: points, ios: points });

const DICTATE_PLACES = {
  ltr: { down: IS_LARGE_SCREEN ? { android: 2, ios: 10 } : { android: 3, ios: 7 }, aside: both(0) },
  rtl: {
    down: IS_LARGE_SCREEN ? { android: 2, ios: 7 } : { android: 3, ios: 6 },
    aside: { android: 0, ios: IS_LARGE_SCREEN ? -23 : -18 },
  },
};

/** The keyboard's microphone key, inside a sentence. */
export function KeyboardDictateIcon({ style }: Props) {
  const { t } = useTranslation();
  const place = useInlinePlace(DICTATE_PLACES);
  const size = IS_LARGE_SCREEN ? { width: 34, height: 26 } : { width: 28, height: 20 };
  return (
    <View
      role="img"
      aria-label={t("permission_access__android_allow_microphone__name")}
      className="items-center justify-center rounded-full bg-primary-main"
      style={[size, place, style]}
    >
      <AppIconSet.MicrophoneIcon size={IS_LARGE_SCREEN ? 18 : 16} className="text-background-0" />
    </View>
  );
}

const EDIT_PLACES = {
  ltr: DICTATE_PLACES.ltr,
  rtl: {
    down: IS_LARGE_SCREEN ? { android: 2, ios: 7 } : { android: 3, ios: 5 },
    aside: { android: 0, ios: IS_LARGE_SCREEN ? -15 : -10 },
  },
};

/** The keyboard's rewrite key, inside a sentence. */
export function KeyboardEditIcon({ style }: Props) {
  const { t } = useTranslation();
  const place = useInlinePlace(EDIT_PLACES);
  const side = IS_LARGE_SCREEN ? 26 : 20;
  return (
    <View
      role="img"
      aria-label={t("onboarding__finish__edit__title")}
      className="items-center justify-center rounded-full border border-outline-main"
      style={[{ width: side, height: side }, place, style]}
    >
      <AppIconSet.RewriteIcon
        size={IS_LARGE_SCREEN ? 18 : 16}
        className="text-typography-secondary"
      />
    </View>
  );
}
