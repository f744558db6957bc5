import { useEffect, useRef } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useAppOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/keyboardRecorderHooks";
import {
  InteractionModeEnum,
  TranscriptionModeEnum,
  useSpeechModeActions,
} from "../../../../keyboard-engine/speechModeState";
import { useVoiceTooltipState } from "../../../../keyboard-engine/voiceTooltipState";
import { VoiceSessionModeEnum } from "../../../../services/voice/voiceEnums";
import { useGestureInfoStore } from "../../shell/gestureInfo";
import { GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { useSelectModeContext } from "../../shell/selectMode";
import { CancelArea } from "./CancelArea";
import { DictateArc } from "./DictateArc";
import { SelectModeHint } from "./SelectModeHint";
import { SelectModeTip } from "./SelectModeTip";
import { TranslateArc } from "./TranslateArc";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;

/** The finger that holds the voice button slides to what the recording is for, and is lifted there. */
export function SelectModePanel() {
  const { sessionMode, setSessionMode, setIsShow, opacityAnim, translateYAnim } =
    useSelectModeContext();
  const { startTranslationTipVisible } = useVoiceTooltipState();
  const isTipVisible = startTranslationTipVisible && sessionMode !== TRANSLATION;
  const start = useStart();
  const close = () => setIsShow(false);
  useCloseWithoutFinger();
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
          onTouchRelease={() => start(TranscriptionModeEnum.DICTATION)}
        />
        <TranslateArc
          isPressed={sessionMode === TRANSLATION}
          onTouchIn={() => setSessionMode(TRANSLATION)}
          onTouchRelease={() => start(TranscriptionModeEnum.TRANSLATION)}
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

/** Starts the recording in the mode that the finger was lifted over, once. */
function useStart(): (mode: TranscriptionModeEnum) => void {
  const { setIsShow } = useSelectModeContext();
  const { startDictationTipVisible, startTranslationTipVisible, hideAllTooltip } =
    useVoiceTooltipState();
  const { updateAppOnboardingState } = useAppOnboardingStateActions();
  const { updateSpeechMode } = useSpeechModeActions();
  const { startRecording } = useVoiceRecorderActions();
  const isStarted = useRef(false);

  return (transcriptionMode) => {
    if (isStarted.current) return;
    isStarted.current = true;
    setIsShow(false);
    // The onboarding asks for one of the two, and only that one starts.
    if (startDictationTipVisible) {
      if (transcriptionMode !== TranscriptionModeEnum.DICTATION) return;
      hideAllTooltip();
      updateAppOnboardingState({ hasStartDictation: true });
    }
    if (startTranslationTipVisible) {
      if (transcriptionMode !== TranscriptionModeEnum.TRANSLATION) return;
      hideAllTooltip();
      updateAppOnboardingState({ hasStartTranslation: true });
    }
    updateSpeechMode({ transcriptionMode, interactionMode: InteractionModeEnum.HANDS_FREE });
    startRecording(transcriptionMode);
  };
}

/** A finger that the system took away, or that was lifted while this opened, chooses nothing. */
function useCloseWithoutFinger(): void {
  const { setIsShow } = useSelectModeContext();
  const gestures = useGestureInfoStore();
  useEffect(() => {
    if (!gestures.getState().isPanning) setIsShow(false);
    return gestures.subscribe((now, before) => {
      if (now.isCancelled && !before.isCancelled) setIsShow(false);
    });
  }, [gestures, setIsShow]);
}

const styles = StyleSheet.create({
  panel: { position: "absolute", top: GLOBAL_HEADER_TOP, right: 0, bottom: 0, left: 0 },
  content: { flex: 1, alignItems: "center" },
});
