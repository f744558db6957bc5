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

/** The finger that holds the voice button slides to what the recording is for, and is lifted there. */
export function SelectModePanel() {
  const { sessionMode, setSessionMode, opacityAnim, translateYAnim } = useSelectModeContext();
  const { startTranslationTipVisible } = useVoiceTooltipState();
  const isTipVisible = startTranslationTipVisible && sessionMode !== TRANSLATION;
  const { startAndClose, close } = useModeSelection();
  useCloseOnTouchCancel(close);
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
          onTouchRelease={() => startAndClose(TRANSCRIPT)}
        />
        <TranslateArc
          isPressed={sessionMode === TRANSLATION}
          onTouchIn={() => setSessionMode(TRANSLATION)}
          onTouchRelease={() => startAndClose(TRANSLATION)}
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
function useModeSelection() {
  const { setIsShow } = useSelectModeContext();
  const startDictation = useStartDictation();
  const hasSelectedRef = useRef(false);

  const close = useCallback(() => {
    hasSelectedRef.current = true;
    setIsShow(false);
  }, [setIsShow]);

  const startAndClose = (mode: VoiceSessionModeEnum) => {
    if (hasSelectedRef.current) return;
    close();
    startDictation(mode);
  };
  return { startAndClose, close };
}

/** A finger that the system took away, or that was lifted while this opened, chooses nothing. */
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
