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
import { useStartDictation } from "./useStartDictation";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;

/**
 * Panel for selecting the mode of a dictation. The user holds the voice button, slides the finger
 * to a mode and lifts it there.
 */
export function SelectModePanel() {
  const { sessionMode, setSessionMode, opacityAnim, translateYAnim } = useSelectModeContext();
  const { startTranslationTipVisible } = useVoiceTooltipState();
  const isTipVisible = startTranslationTipVisible && sessionMode !== TRANSLATION;
  const { startDictationAndClose, close } = useModeSelection();
  useCloseOnTouchCancel(close);
  return (
    // Block all other touches, because the controls behind the panel are invisible but still
    // mounted.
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
          onTouchRelease={() => startDictationAndClose(TRANSCRIPT)}
        />
        <TranslateArc
          isPressed={sessionMode === TRANSLATION}
          onTouchIn={() => setSessionMode(TRANSLATION)}
          onTouchRelease={() => startDictationAndClose(TRANSLATION)}
        />
        <CancelArea
          isPressed={!sessionMode}
          onTouchIn={() => setSessionMode(null)}
          onTouchRelease={close}
        />
        {/* While the onboarding waits for a translation, no other mode can be started, so a tip
            replaces the general hint. */}
        {isTipVisible ? <SelectModeTip type="translate" /> : <SelectModeHint />}
      </Animated.View>
    </View>
  );
}

/**
 * Returns functions that close the panel, with or without starting a dictation. No dictation can
 * start after the first call, although the panel still receives touches while it fades out.
 */
function useModeSelection() {
  const { setIsShow } = useSelectModeContext();
  const startDictation = useStartDictation();
  const hasSelectedRef = useRef(false);

  const close = useCallback(() => {
    hasSelectedRef.current = true;
    setIsShow(false);
  }, [setIsShow]);

  const startDictationAndClose = (mode: VoiceSessionModeEnum) => {
    if (hasSelectedRef.current) return;
    close();
    startDictation(mode);
  };
  return { startDictationAndClose, close };
}

/**
 * Closes the panel without a selection if the touch is cancelled, or if it ended before the panel
 * was mounted.
 */
function useCloseOnTouchCancel(close: () => void): void {
  const gestureStore = useGestureInfoStore();
  useEffect(() => {
    if (!gestureStore.getState().isPanning) close();
    return gestureStore.subscribe((current, previous) => {
      if (current.isCancelled && !previous.isCancelled) close();
    });
  }, [gestureStore, close]);
}

const styles = StyleSheet.create({
  panel: { position: "absolute", top: GLOBAL_HEADER_TOP, right: 0, bottom: 0, left: 0 },
  content: { flex: 1, alignItems: "center" },
});
