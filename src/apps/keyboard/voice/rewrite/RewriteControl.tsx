import { useRef } from "react";
import { Animated, StyleSheet, type View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { footerOpacity } from "../../../../keyboard-engine/recording/voiceMotion";
import { useKeyboardColors } from "../../keyboardColors";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";
import { useSelectModeContext } from "../../shell/selectMode";
import { useSpeakTarget } from "../useSpeakTarget";
import { useRewriteActions } from "./useRewriteActions";

interface Props {
  left: number;
  /** While the person speaks it only takes the touches: the speak button is drawn beneath it. */
  isUnseen: boolean;
}

const LONG_PRESS = 500;

export function RewriteControl({ left, isUnseen }: Props) {
  const { t } = useTranslation();
  const { key } = useKeyboardColors();
  const { start, stop, hold } = useRewriteActions();
  const button = useRef<View>(null);
  const { press, onLayout } = useSpeakTarget({
    ref: button,
    longPress: LONG_PRESS,
    onStart: start,
    onHold: hold,
    onStop: stop,
  });
  return (
    <Animated.View style={[styles.place, { left, opacity: useOpacity(isUnseen) }]}>
      <ActionButton
        viewRef={button}
        accessibilityLabel={t(
          `voice_rewrite__rewrite_title__${isUnseen ? "tap_again_to_finish" : "speak_to_edit"}`,
        )}
        highlight
        style={{ backgroundColor: isUnseen ? "transparent" : key }}
        underlayColor={isUnseen ? "transparent" : undefined}
        onLayout={onLayout}
        {...press}
      >
        {!isUnseen && <ActionButtonIcon name="rewrite" highlight />}
      </ActionButton>
    </Animated.View>
  );
}

/** Gives way to the choice of a mode, and to every dictation. */
function useOpacity(isUnseen: boolean) {
  const { isShow, coveredOpacityAnim } = useSelectModeContext();
  if (isShow) return coveredOpacityAnim;
  return isUnseen ? 1 : footerOpacity();
}

const styles = StyleSheet.create({
  place: { position: "absolute", bottom: 0 },
});
