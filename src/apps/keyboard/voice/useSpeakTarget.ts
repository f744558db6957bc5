import type { RefObject } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useTrackedTranscriptState } from "../../../keyboard-engine/transcript/trackedTranscriptState";
import { isDictationActive, useDictation } from "../../../services/voice/dictation";
import { ignoreRepeatedTap } from "./ignoreRepeatedTap";
import { useGestureHandler } from "./useGestureHandler";

interface Options {
  ref: RefObject<View | null>;
  /** From then on a press is a hold, in milliseconds. */
  longPress: number;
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
export function useSpeakTarget({ ref, longPress, onStart, onHold, onStop }: Options) {
  const finish = (liftedAt?: number) => {
    if (onStop && isListening()) ignoreRepeatedTap(onStop, liftedAt);
  };
  const tap = (liftedAt?: number) => {
    if (onStart && isAtRest()) ignoreRepeatedTap(onStart, liftedAt);
    else finish(liftedAt);
  };
  const { isPanning, hold, onLayout } = useGestureHandler({ ref, onTap: tap, onRelease: finish });
  return {
    onLayout,
    press: {
      delayLongPress: longPress,
      onPress: ({ nativeEvent }: GestureResponderEvent) => tap(nativeEvent.timestamp),
      onLongPress() {
        hold(longPress);
        if (isAtRest()) onHold?.();
      },
      onPressIn() {
        // With another finger on the keyboard, its release will be the one that counts.
        if (isListening() && !isPanning) triggerKeyboardHaptic();
      },
    },
  };
}

export const isAtRest = () =>
  !isDictationActive() && !useTrackedTranscriptState.getState().isRewriting;

/** Before the phone hears, nothing has been said that could be finished. */
const isListening = () => useDictation.getState().status === VoiceRecorderStatusEnum.RECORDING;
