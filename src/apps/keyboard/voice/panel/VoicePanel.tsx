import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import {
  InteractionModeEnum,
  speechModeActions,
  TranscriptionModeEnum,
} from "../../../../keyboard-engine/recording/speechModeState";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTranscriptProcessState } from "../../../../keyboard-engine/transcript/transcriptProcessState";
import { GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { useSelectModeContext } from "../../shell/selectMode";
import { VoiceButton } from "../button/VoiceButton";
import { SpeakTip } from "./SpeakTip";
import { SpotlightBlur } from "./SpotlightBlur";
import { TranslatingBadge } from "./TranslatingBadge";
import { TranslationTip } from "./TranslationTip";
import { VoiceTitle } from "./VoiceTitle";

const { updateAppOnboardingState } = appOnboardingStateActions;

/** The voice button, and what is said around it. */
export function VoicePanel() {
  const tips = useVoiceTooltipState();
  const isStartTipVisible = tips.startDictationTipVisible || tips.startTranslationTipVisible;
  const isInSpotlight = useStaysTrue(isStartTipVisible, SPOTLIGHT_FADE);
  const isWriting = useTranscriptProcessState((state) => state.processMode !== undefined);
  const actions = useButtonActions(tips);
  return (
    <View pointerEvents="box-none" style={styles.panel}>
      {isInSpotlight && !isWriting && <SpotlightBlur top={-(GLOBAL_HEADER_TOP + 4)} />}
      <VoiceButton {...actions} {...(isInSpotlight && SPOTLIGHT_IDS)} />
      {!isWriting && <Surroundings tips={tips} isInSpotlight={isInSpotlight} />}
    </View>
  );
}

type Tips = ReturnType<typeof useVoiceTooltipState>;

const SPOTLIGHT_FADE = 300;
const SPOTLIGHT_IDS = { nativeID: "speak-button", testID: "speak-button" };

function Surroundings({ tips, isInSpotlight }: { tips: Tips; isInSpotlight: boolean }) {
  if (tips.finishDictationTipVisible) return <SpeakTip type="finish" />;
  const isTitleHidden = isInSpotlight || tips.finishTranslationTipVisible;
  return (
    <>
      <TranslatingBadge />
      <VoiceTitle style={isTitleHidden && styles.hidden} />
      {tips.startDictationTipVisible && <SpeakTip type="start" />}
      {tips.startTranslationTipVisible && <TranslationTip type="start" />}
      {tips.finishTranslationTipVisible && <TranslationTip type="finish" />}
    </>
  );
}

function useButtonActions(tips: Tips) {
  const { startRecording, stopRecording, cancelRecording } = useVoiceRecorderActions();
  const { setIsShow } = useSelectModeContext();
  return {
    onMicPress() {
      if (tips.startTranslationTipVisible) {
        triggerKeyboardHaptic();
        tips.showDisableTapTip();
        return;
      }
      if (tips.startDictationTipVisible) {
        tips.hideAllTooltip();
        runBeside(updateAppOnboardingState({ hasStartDictation: true }));
      }
      // Whatever was chosen before, a tap dictates.
      speechModeActions.updateSpeechMode({
        transcriptionMode: TranscriptionModeEnum.DICTATION,
        interactionMode: InteractionModeEnum.HANDS_FREE,
      });
      runBeside(startRecording());
    },
    onMicLongPress() {
      triggerKeyboardHaptic();
      if (tips.startDictationTipVisible) tips.showDisableHoldTip();
      else setIsShow(true);
    },
    onStop() {
      tips.hideAllTooltip();
      runBeside(updateAppOnboardingState({ hasFinishDictation: true }));
      runBeside(stopRecording());
    },
    onCancel() {
      speechModeActions.updateSpeechMode({
        transcriptionMode: TranscriptionModeEnum.DICTATION,
        interactionMode: InteractionModeEnum.IDLE,
      });
      runBeside(cancelRecording());
    },
  };
}

/** True with the flag, and so many milliseconds longer. */
function useStaysTrue(flag: boolean, duration: number): boolean {
  const [isTrue, setTrue] = useState(flag);
  if (flag && !isTrue) setTrue(true);
  useEffect(() => {
    if (flag || !isTrue) return;
    const timer = setTimeout(() => setTrue(false), duration);
    return () => clearTimeout(timer);
  }, [flag, isTrue, duration]);
  return isTrue;
}

const styles = StyleSheet.create({
  panel: { flex: 1, alignItems: "center", justifyContent: "center" },
  hidden: { display: "none" },
});
