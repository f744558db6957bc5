import { useEffect } from "react";
import { Animated } from "react-native";
import { create } from "zustand";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { t } from "../../i18n/i18n";
import { isDictationActive, useIsDictationActive } from "../../services/voice/dictation";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { getMotionDuration } from "../../ui/motion";
import { triggerKeyboardHaptic } from "../haptics";
import { showNotice } from "../notices/notice";
import { useTrackedTranscriptState } from "../transcript/trackedTranscriptState";

const { RECORDING, PROCESSING, SUCCESS } = VoiceRecorderStatusEnum;

/** Opacity of the controls that are hidden while the user dictates. */
export const opacityAnim = new Animated.Value(1);
/**
 * Opacity of the controls at the bottom. They fade out in half the time, so that they are gone
 * before the recording's title appears in their place.
 */
export const getFooterOpacity = () =>
  opacityAnim.interpolate({ inputRange: [0, 0.5, 1], outputRange: [0, 0, 1] });
/** Progress while the user waits for the transcript, from 0 to 1. */
export const progressAnim = new Animated.Value(0);

/**
 * Steps of the progress animation. It becomes slower and slower and doesn't reach 1 before the
 * transcript arrives, because the server's response time is unknown.
 */
const PROGRESS_STEPS = [
  { toValue: 0.8, duration: 1000 },
  { toValue: 0.9, duration: 1000 },
  { toValue: 0.95, duration: 1000 },
  { toValue: 0.97, duration: 1000 },
  { toValue: 0.98, duration: 1000 },
  { toValue: 0.99, duration: 5000 },
];
const PROGRESS_END_DURATION_MS = 200;
const FADE_DURATION_MS = 200;

const createTimingAnimation = (value: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(value, { toValue, duration, useNativeDriver: true });

/** Whether the transcript has arrived, but the progress animation hasn't reached its end yet. */
const useIsProgressEnding = create<boolean>()(() => false);

const setProgressEnding = (isEnding: boolean) => useIsProgressEnding.setState(isEnding, true);

/**
 * Returns whether the voice button displays a dictation. Stays true until the progress animation
 * and the replacement of a long text have ended. The other controls are hidden until then.
 */
export function useIsDictationShown(): boolean {
  const isActive = useIsDictationActive();
  const isProgressEnding = useIsProgressEnding();
  const isRewriting = useTrackedTranscriptState((state) => state.isRewriting);
  return isActive || isProgressEnding || isRewriting === true;
}

export const fadeControls = (opacity: 0 | 1): void =>
  createTimingAnimation(opacityAnim, opacity, getMotionDuration(FADE_DURATION_MS)).start();

let progressAnimation: Animated.CompositeAnimation | null = null;

function animateProgress(status: VoiceRecorderStatusEnum): void {
  progressAnimation?.stop();
  if (status === SUCCESS) {
    progressAnimation = createTimingAnimation(progressAnim, 1, PROGRESS_END_DURATION_MS);
  } else {
    progressAnim.setValue(0);
    progressAnimation =
      status === PROCESSING
        ? Animated.sequence(
            PROGRESS_STEPS.map(({ toValue, duration }) =>
              createTimingAnimation(progressAnim, toValue, duration),
            ),
          )
        : null;
  }
  progressAnimation?.start();
}

/**
 * Plays haptic feedback when a recording starts, animates the progress of the dictation, and
 * displays a notice when no speech was detected.
 */
export function useVoiceFeedback(): void {
  useEffect(() => {
    const handleStatus = (status: VoiceRecorderStatusEnum) => {
      if (status === RECORDING) triggerKeyboardHaptic();
      animateProgress(status);
    };
    handleStatus(useVoiceRecorderState.getState().status);
    const unsubscribe = useVoiceRecorderState.subscribe(({ status, refinedText }, previous) => {
      if (status === previous.status) return;
      if (status === SUCCESS && isDictationActive(previous) && !refinedText)
        showNotice({ kind: "info", message: t(ERROR_MESSAGES.AUDIO_SILENCE_DETECTED) });
      setProgressEnding(status === SUCCESS && isDictationActive(previous));
      handleStatus(status);
    });
    const listener = progressAnim.addListener(({ value }) => {
      if (value === 1) setProgressEnding(false);
    });
    return () => {
      unsubscribe();
      progressAnim.removeListener(listener);
      setProgressEnding(false);
    };
  }, []);
}
