import { useMicrophoneRecorderState } from "../../../services/audio/microphoneRecorderStore";
import { MicrophoneRecorderStatusEnum } from "../../../services/voice/voiceEnums";

/** Whoever taps again this early means the same tap: nothing has been heard yet. */
export const isMicrophoneStarting = (): boolean =>
  useMicrophoneRecorderState.getState().status === MicrophoneRecorderStatusEnum.STARTING;
