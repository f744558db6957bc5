import { StyleSheet, View } from "react-native";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useDelayedFalse } from "../../../../ui/hooks/useDelayedFalse";
import { GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { useSelectModeContext } from "../../shell/selectMode";
import { VoiceButton } from "../button/VoiceButton";
import { useStartDictation } from "../selectMode/useStartDictation";
import { SpeakTip } from "./SpeakTip";
import { SpotlightBlur } from "./SpotlightBlur";
import { TranslatingBadge } from "./TranslatingBadge";
import { TranslationTip } from "./TranslationTip";
import { VoiceTitle } from "./VoiceTitle";

const { updateAppOnboardingState } = appOnboardingStateActions;

/** The voice button with its title and tips. */
export function VoicePanel() {
  const tips = useVoiceTooltipState();
  const isStartTipVisible = tips.startDictationTipVisible || tips.startTranslationTipVisible;
  const isInSpotlight = useDelayedFalse(isStartTipVisible, SPOTLIGHT_FADE_DURATION_MS);
  const isRewriting = useTrackedTranscriptState((state) => state.isRewriting);
  const actions = useVoiceButtonActions(tips);
  return (
    <View pointerEvents="box-none" style={styles.panel}>
      {isInSpotlight && !isRewriting && <SpotlightBlur top={-(GLOBAL_HEADER_TOP + 4)} />}
      <VoiceButton {...actions} {...(isInSpotlight && SPOTLIGHT_IDS)} />
      {!isRewriting && <TitleAndTips tips={tips} isInSpotlight={isInSpotlight} />}
    </View>
  );
}

type TooltipState = ReturnType<typeof useVoiceTooltipState>;

const SPOTLIGHT_FADE_DURATION_MS = 300;
const SPOTLIGHT_IDS = { nativeID: "speak-button", testID: "speak-button" };

function TitleAndTips({ tips, isInSpotlight }: { tips: TooltipState; isInSpotlight: boolean }) {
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

function useVoiceButtonActions(tips: TooltipState) {
  const { startRecording, stopRecording } = useVoiceRecorderActions();
  const { setIsShow } = useSelectModeContext();
  const startDictation = useStartDictation();
  return {
    onMicPress(isTouch: boolean) {
      if (tips.startTranslationTipVisible) {
        // The tip asks the user to hold the button. Accessibility services can't do this, so let
        // their press start the translation directly.
        if (!isTouch) return startDictation(VoiceSessionModeEnum.TRANSLATION);
        triggerKeyboardHaptic();
        tips.showDisableTapTip();
        return;
      }
      if (tips.startDictationTipVisible) {
        tips.hideAllTooltip();
        fireAndForget(updateAppOnboardingState({ hasStartDictation: true }));
      }
      fireAndForget(startRecording(VoiceSessionModeEnum.TRANSCRIPT));
    },
    onMicLongPress() {
      triggerKeyboardHaptic();
      if (tips.startDictationTipVisible) tips.showDisableHoldTip();
      else setIsShow(true);
    },
    onTranslate: () => startDictation(VoiceSessionModeEnum.TRANSLATION),
    onStop() {
      tips.hideAllTooltip();
      fireAndForget(updateAppOnboardingState({ hasFinishDictation: true }));
      fireAndForget(stopRecording());
    },
  };
}

const styles = StyleSheet.create({
  panel: { flex: 1, alignItems: "center", justifyContent: "center" },
  hidden: { display: "none" },
});
