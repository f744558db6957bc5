import { useCallback, useEffect, useRef } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useGestureInfoStore } from "../../shell/gestureInfo";
import { GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { useSelectModeContext } from "../../shell/selectMode";
import { CancelArea } from "./CancelArea";
import { DictateArc } from "./DictateArc";
import { SelectModeHint } from "./SelectModeHint";
import { SelectModeTip } from "./SelectModeTip";
import { TranslateArc } from "./TranslateArc";
import { useStartMode } from "./useStartMode";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;

/** The finger that holds the voice button slides to what the recording is for, and is lifted there. */
export function SelectModePanel() {
  const { sessionMode, setSessionMode, opacityAnim, translateYAnim } = useSelectModeContext();
  const { startTranslationTipVisible } = useVoiceTooltipState();
  const isTipVisible = startTranslationTipVisible && sessionMode !== TRANSLATION;
  const { start, close } = useChoice();
  useCloseWithoutFinger(close);
  return (
    // It takes every further touch: the controls beneath it are there, but unseen.
    <View style={styles.panel}>
      <Animated.View
        style={[
          styles.content,
          { opacity: opacityAnim, transform: [{ translateY: translateYAnim }] },
        ]}
      >
        <DictateArc
          isPressed={sessionMode === TRANSCRIPT}
          onTouchIn={() => setSessionMode(TRANSCRIPT)}
          onTouchRelease={() => start(TRANSCRIPT)}
        />
        <TranslateArc
          isPressed={sessionMode === TRANSLATION}
          onTouchIn={() => setSessionMode(TRANSLATION)}
          onTouchRelease={() => start(TRANSLATION)}
        />
        <CancelArea
          isPressed={!sessionMode}
          onTouchIn={() => setSessionMode(null)}
          onTouchRelease={close}
        />
        {/* While the onboarding waits for a translation, nothing else can be chosen. */}
        {isTipVisible ? <SelectModeTip type="translate" /> : <SelectModeHint />}
      </Animated.View>
    </View>
  );
}

/** What the lifted finger stands for. Only its first answer counts: the panel takes time to fade. */
function useChoice() {
  const { setIsShow } = useSelectModeContext();
  const startMode = useStartMode();
  const isMade = useRef(false);

  const close = useCallback(() => {
    isMade.current = true;
    setIsShow(false);
  }, [setIsShow]);

  const start = (mode: VoiceSessionModeEnum) => {
    if (isMade.current) return;
    close();
    startMode(mode);
  };
  return { start, close };
}

/** A finger that the system took away, or that was lifted while this opened, chooses nothing. */
function useCloseWithoutFinger(close: () => void): void {
  const gestures = useGestureInfoStore();
  useEffect(() => {
    if (!gestures.getState().isPanning) close();
    return gestures.subscribe((now, before) => {
      if (now.isCancelled && !before.isCancelled) close();
    });
  }, [gestures, close]);
}

const styles = StyleSheet.create({
  panel: { position: "absolute", top: GLOBAL_HEADER_TOP, right: 0, bottom: 0, left: 0 },
  content: { flex: 1, alignItems: "center" },
});
