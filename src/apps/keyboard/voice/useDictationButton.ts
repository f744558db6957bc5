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
  /** From then on a press is a hold, in milliseconds. */
  longPressDelayMs: number;
  /** These two only while nothing runs. */
  onStart?: (() => void) | undefined;
  onHold?: (() => void) | undefined;
  onStop?: (() => void) | undefined;
}

/**
 * For a button that begins a dictation and ends it. That ends, too, with a finger that is
 * lifted over the button, wherever it went down: so a tap is heard twice. All goes by the
 * state as it is when the finger acts; a drawing may come later.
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
    if (onStart && isVoiceIdle()) ignoreRepeatedTap(onStart, liftedAt);
    else stopIfRecording(liftedAt);
  };
  const { isPanning, markHeld, onLayout } = useGestureHandler({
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
        markHeld(longPressDelayMs);
        if (isVoiceIdle()) onHold?.();
      },
      onPressIn() {
        // With another finger on the keyboard, its release will be the one that counts.
        if (isRecording() && !isPanning) triggerKeyboardHaptic();
      },
    },
  };
}

export const isVoiceIdle = () =>
  !isDictationActive() && !useTrackedTranscriptState.getState().isRewriting;

/** Before the phone hears, nothing has been said that could be finished. */
const isRecording = () => useDictation.getState().status === VoiceRecorderStatusEnum.RECORDING;
