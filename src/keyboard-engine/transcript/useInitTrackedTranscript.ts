import { useEffect } from "react";
import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { useAppOnboardingState } from "../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { isDictationActive, useDictation } from "../../services/voice/dictation";
import { getContextSnapshot } from "../host/contextSnapshot";
import { useKeyboardContext } from "../host/keyboardContext";
import { ONBOARDING_INPUT_VALUE_MAP, ONBOARDING_STEP_MAP } from "../onboardingSteps";
import { cancelRecording } from "../recording/voiceControls";
import { subscribeToRefinedTexts } from "./subscribeToRefinedTexts";
import { trackedTranscriptActions } from "./trackedTranscriptActions";
import { useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

/**
 * While the keyboard is displayed, inserts transcripts into the host app's text field, and deletes
 * the undo history when the user or the host app changes the text.
 */
export function useInitTrackedTranscript(): void {
  useEffect(subscribeToRefinedTexts, []);
  useTextMonitoring();
  useTrackedOnboardingSample();
}

function useTextMonitoring(): void {
  const hasHistory = useTrackedTranscriptState(({ contextStack }) => contextStack.length > 0);
  const activeAudioId = useDictation((dictation) =>
    isDictationActive(dictation) ? dictation.audioId : "",
  );
  useEffect(() => {
    if (!hasHistory && !activeAudioId) return;
    transcriptTrackerService.startMonitoring(handleExternalChange, { interval: 1000 });
    return () => transcriptTrackerService.stopMonitoring();
  }, [hasHistory, activeAudioId]);
}

/**
 * Deletes the undo history and cancels a running rewrite, because the user or the host app has
 * changed the text.
 */
function handleExternalChange(): void {
  transcriptTrackerService.stopMonitoring();
  trackedTranscriptActions.resetTrackedTranscript();
  const isRewrite = useDictation.getState().sessionMode === VoiceSessionModeEnum.COMMAND;
  if (isRewrite && isDictationActive()) fireAndForget(cancelRecording());
}

/**
 * Adds the onboarding's sample text to the undo history as if the user had dictated it, so that the
 * user can rewrite it by voice.
 */
function useTrackedOnboardingSample(): void {
  const { isSelfApp } = useKeyboardContext();
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  useEffect(() => {
    if (!isSelfApp || !step) return;
    if (step === ONBOARDING_STEP_MAP.EDIT_DICTATION) trackOnboardingSample();
    if (step === ONBOARDING_STEP_MAP.EDIT_SELECTED) {
      trackedTranscriptActions.resetTrackedTranscript();
    }
    const subscription = darwinEventBusService.addListener(
      "onResetRewriteOnboardingInput",
      trackOnboardingSample,
    );
    return () => subscription.remove();
  }, [isSelfApp, step]);
}

function trackOnboardingSample(): void {
  const insertedText = ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION;
  const beforeSnapshot = getContextSnapshot({ hostAppBundleId: TALVORAN_APP_ID });
  const afterSnapshot = {
    ...beforeSnapshot,
    selectedText: insertedText,
    fullText: insertedText,
  };
  const { timestamp } = beforeSnapshot;
  trackedTranscriptActions.updateTrackedTranscript({
    contextStack: [{ type: "insert", insertedText, beforeSnapshot, afterSnapshot, timestamp }],
    currentIndex: 0,
  });
}
