import { useRef } from "react";
import { Animated, StyleSheet, type View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { getFooterOpacity } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useKeyboardColors } from "../../keyboardColors";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";
import { useSelectModeContext } from "../../shell/selectMode";
import { useDictationButton } from "../useDictationButton";
import { useRewriteActions } from "./useRewriteActions";

interface Props {
  left: number;
  /**
   * Whether the button is transparent and only receives touches, because `RewriteSpeakButton` is
   * visible below it.
   */
  isInvisible: boolean;
}

const LONG_PRESS_DELAY_MS = 500;

export function RewriteActionButton({ left, isInvisible }: Props) {
  const { t } = useTranslation();
  const { key } = useKeyboardColors();
  const { startRewrite, stopRewrite, showHoldHint } = useRewriteActions();
  const buttonRef = useRef<View>(null);
  const { touchableProps, onLayout } = useDictationButton({
    ref: buttonRef,
    longPressDelayMs: LONG_PRESS_DELAY_MS,
    onStart: startRewrite,
    onHold: showHoldHint,
    onStop: stopRewrite,
  });
  return (
    <Animated.View style={[styles.container, { left, opacity: useButtonOpacity(isInvisible) }]}>
      <ActionButton
        viewRef={buttonRef}
        accessibilityLabel={t(
          `voice_rewrite__rewrite_title__${isInvisible ? "tap_again_to_finish" : "speak_to_edit"}`,
        )}
        highlight
        style={{ backgroundColor: isInvisible ? "transparent" : key }}
        underlayColor={isInvisible ? "transparent" : undefined}
        onLayout={onLayout}
        {...touchableProps}
      >
        {!isInvisible && <ActionButtonIcon name="rewrite" highlight />}
      </ActionButton>
    </Animated.View>
  );
}

/** Fades the button out while the user selects a mode, and during a dictation. */
function useButtonOpacity(isInvisible: boolean) {
  const { isShow, coveredOpacityAnim } = useSelectModeContext();
  if (isShow) return coveredOpacityAnim;
  return isInvisible ? 1 : getFooterOpacity();
}

const styles = StyleSheet.create({
  container: { position: "absolute", bottom: 0 },
});
