import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { useMicrophoneRecorderState } from "../../../services/audio/microphoneRecorderStore";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

/** In milliseconds, as phones count it. */
const DOUBLE_TAP = 300;

/** Whoever taps again this early means the same tap: nothing has been said yet. */
export function isMicrophoneStarting(): boolean {
  const { audioId, userStartTime = 0 } = useVoiceRecorderState.getState();
  const isOpening =
    useMicrophoneRecorderState.getState().status === MicrophoneRecorderStatusEnum.STARTING;
  // A recording has its name once the microphone hears.
  return !audioId || isOpening || Math.abs(Date.now() - userStartTime) < DOUBLE_TAP;
}
