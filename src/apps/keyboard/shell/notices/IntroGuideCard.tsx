import { useState } from "react";
import { type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../KeyboardPressable";
import { ANIMATION_MARGIN, getGuidePreviewHeight } from "./getGuidePreviewHeight";
import { defineNotice } from "./KeyboardNotice";
import { SwipeGuideAnimation } from "./SwipeGuideAnimation";
import { useDisableKeysWhileMounted } from "./useDisableKeysWhileMounted";
import { useShouldShowGuide } from "./useShouldShowGuide";

/**
 * Guide that explains page swipes to new users. It covers the keyboard until the user confirms it.
 */
export const introGuideNotice = defineNotice({
  useContent: () => (useShouldShowGuide("hasFinishKeyboardSwipeGuide") ? "intro" : null),
  Component: IntroGuideCard,
});

function IntroGuideCard() {
  const { t } = useTranslation();
  const { updateAppOnboardingState } = appOnboardingStateActions;
  const [overlayHeight, onOverlayLayout] = useMeasuredSize("height");
  const [cardWidth, onCardLayout] = useMeasuredSize("width");
  const [footerHeight, onFooterLayout] = useMeasuredSize("height");
  useDisableKeysWhileMounted();
  const finishGuide = () => {
    fireAndForget(updateAppOnboardingState({ hasFinishKeyboardSwipeGuide: true }));
  };
  const colors = useKeyboardColors();
  const previewHeight = getGuidePreviewHeight({ overlayHeight, cardWidth, footerHeight });
  return (
    <View
      style={[styles.overlay, { backgroundColor: colors.background }]}
      onLayout={onOverlayLayout}
    >
      <View
        role="alert"
        aria-live="assertive"
        style={[styles.card, { backgroundColor: colors.guideCard }]}
        onLayout={onCardLayout}
      >
        <View
          style={[styles.preview, { height: previewHeight, backgroundColor: colors.guidePreview }]}
        >
          {previewHeight > 0 && (
            <SwipeGuideAnimation height={previewHeight - 2 * ANIMATION_MARGIN} />
          )}
        </View>
        <View style={styles.footer} onLayout={onFooterLayout}>
          <Text
            numberOfLines={3}
            adjustsFontSizeToFit
            style={[styles.title, { color: colors.text }]}
          >
            {t("keyboard_onboarding__intro_guide__title")}
          </Text>
          <KeyboardPressable
            role="button"
            hitSlop={12}
            pressRetentionOffset={16}
            onPress={finishGuide}
            style={({ pressed }) => [
              styles.button,
              { backgroundColor: colors.text },
              pressed && styles.pressed,
            ]}
          >
            <Text style={[styles.buttonText, { color: colors.guideButtonText }]}>
              {t("keyboard_onboarding__intro_guide__got_it")}
            </Text>
          </KeyboardPressable>
        </View>
      </View>
    </View>
  );
}

/**
 * Returns a view's measured size and its `onLayout` handler. The size is rounded to whole points,
 * so that tiny layout changes don't cause a re-render.
 */
function useMeasuredSize(dimension: "width" | "height") {
  const [size, setSize] = useState(0);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) =>
    setSize(Math.round(nativeEvent.layout[dimension]));
  return [size, onLayout] as const;
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, paddingTop: 18, paddingHorizontal: 18 },
  card: { flex: 1, gap: 16, padding: 16, borderRadius: 16 },
  preview: { alignItems: "center", justifyContent: "center", borderRadius: 8, overflow: "hidden" },
  footer: { flexDirection: "row", alignItems: "center", gap: 12 },
  title: { flex: 1, fontSize: 16, lineHeight: 20 },
  button: { justifyContent: "center", minHeight: 36, paddingHorizontal: 18, borderRadius: 18 },
  buttonText: { fontSize: 16, lineHeight: 20 },
  pressed: { opacity: 0.75 },
});
