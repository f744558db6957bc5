import type { RefObject } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useTrackedTranscriptState } from "../../../keyboard-engine/transcript/trackedTranscriptState";
import { isDictationActive, useDictation } from "../../../services/voice/dictation";
import { ignoreRepeatedTap } from "./ignoreRepeatedTap";
import { useGestureHandler } from "./useGestureHandler";

interface DictationButtonOptions {
  ref: RefObject<View | null>;
  /** Minimum duration of a long press in milliseconds. */
  longPressDelayMs: number;
  /**
   * `onStart` and `onHold` are called only while no dictation is active. `isTouch` is false if an
   * accessibility service pressed the button.
   */
  onStart?: ((isTouch: boolean) => void) | undefined;
  onHold?: (() => void) | undefined;
  onStop?: (() => void) | undefined;
}

/**
 * Handles the touches of a button that starts and stops a dictation. Lifting a finger over the
 * button also stops the recording, even if the finger touched down elsewhere. A tap is therefore
 * reported twice, and `ignoreRepeatedTap` drops one of the reports. The handlers read the
 * dictation's state from the store, because the rendered state may be stale.
 */
export function useDictationButton({
  ref,
  longPressDelayMs,
  onStart,
  onHold,
  onStop,
}: DictationButtonOptions) {
  const stopIfRecording = (liftedAt?: number) => {
    if (onStop && isRecording()) ignoreRepeatedTap(onStop, liftedAt);
  };
  const handleTap = (liftedAt?: number) => {
    if (onStart && isVoiceIdle())
      ignoreRepeatedTap(() => onStart(liftedAt !== undefined), liftedAt);
    else stopIfRecording(liftedAt);
  };
  const { isPanning, recordLongPress, onLayout } = useGestureHandler({
    ref,
    onTap: handleTap,
    onRelease: stopIfRecording,
  });
  return {
    onLayout,
    touchableProps: {
      delayLongPress: longPressDelayMs,
      onPress: ({ nativeEvent }: GestureResponderEvent) => handleTap(nativeEvent.timestamp),
      onLongPress() {
        recordLongPress(longPressDelayMs);
        if (isVoiceIdle()) onHold?.();
      },
      onPressIn() {
        // Skip the haptic feedback while another finger is on the keyboard, because lifting that
        // finger may be what stops the recording.
        if (isRecording() && !isPanning) triggerKeyboardHaptic();
      },
    },
  };
}

export const isVoiceIdle = () =>
  !isDictationActive() && !useTrackedTranscriptState.getState().isRewriting;

/**
 * Whether audio is being recorded. False while the microphone is still opening, because there is no
 * audio to send yet.
 */
const isRecording = () => useDictation.getState().status === VoiceRecorderStatusEnum.RECORDING;
