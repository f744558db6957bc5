import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { useMicrophoneRecorderState } from "../../../services/audio/microphoneRecorderStore";

/** Whoever taps again this early means the same tap: nothing has been heard yet. */
export const isMicrophoneStarting = (): boolean =>
  useMicrophoneRecorderState.getState().status === MicrophoneRecorderStatusEnum.STARTING;
