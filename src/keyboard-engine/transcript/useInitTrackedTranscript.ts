import { useEffect } from "react";
import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { useAppOnboardingState } from "../../foundation/state/appOnboardingState";
import { runBeside } from "../../foundation/tasks/runBeside";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { getContextSnapshot } from "../host/contextSnapshot";
import { useKeyboardContext } from "../host/keyboardContext";
import { ONBOARDING_INPUT_VALUE_MAP, ONBOARDING_STEP_MAP } from "../onboardingSteps";
import { cancelVoiceRecording } from "../recording/cancelVoiceRecording";
import { TranscriptionModeEnum, useSpeechModeState } from "../recording/speechModeState";
import { receiveRefinedText, stopReceiving } from "./receiveRefinedText";
import { trackedTranscriptActions } from "./trackedTranscriptActions";
import { useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

/** Writes dictations into the host's field and keeps their history honest while the keyboard shows. */
export function useInitTrackedTranscript(): void {
  useRefinedText();
  useTextWatch();
  useOnboardingSample();
}

/** Not by way of a render: the text is on its way to the host before anything is drawn. */
function useRefinedText(): void {
  useEffect(() => {
    receiveRefinedText();
    const stop = useVoiceRecorderState.subscribe((now, before) => {
      const isNews =
        now.status !== before.status ||
        now.refinedText !== before.refinedText ||
        now.sessionMode !== before.sessionMode;
      if (isNews) receiveRefinedText();
    });
    return () => {
      stop();
      stopReceiving();
    };
  }, []);
}

function useTextWatch(): void {
  const isTracking = useTrackedTranscriptState(
    ({ contextStack, pendingSnapshot }) => contextStack.length > 0 || pendingSnapshot !== undefined,
  );
  useEffect(() => {
    if (!isTracking) return;
    transcriptTrackerService.startMonitoring(forgetChangedText, { interval: 1000 });
    return () => transcriptTrackerService.stopMonitoring();
  }, [isTracking]);
}

/** The text is no longer what the keyboard has left: its edits cannot be taken back. */
function forgetChangedText(): void {
  transcriptTrackerService.stopMonitoring();
  trackedTranscriptActions.resetTrackedTranscript();
  if (useSpeechModeState.getState().transcriptionMode === TranscriptionModeEnum.REWRITE) {
    runBeside(cancelVoiceRecording());
  }
}

/** In the onboarding the sample text counts as the person's last dictation. */
function useOnboardingSample(): void {
  const { isSelfApp } = useKeyboardContext();
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  useEffect(() => {
    if (!isSelfApp || !step) return;
    if (step === ONBOARDING_STEP_MAP.EDIT_DICTATION) trackSample();
    if (step === ONBOARDING_STEP_MAP.EDIT_SELECTED) {
      trackedTranscriptActions.resetTrackedTranscript();
    }
    const subscription = darwinEventBusService.addListener(
      "onResetRewriteOnboardingInput",
      trackSample,
    );
    return () => subscription.remove();
  }, [isSelfApp, step]);
}

function trackSample(): void {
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
