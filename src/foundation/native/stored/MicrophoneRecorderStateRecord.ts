import type { MicrophoneRecorderStatusEnum } from "./microphoneEnums";

export interface MicrophoneRecorderStateRecord {
  /** Epoch milliseconds of the last change. */
  timestamp: number;
  status: MicrophoneRecorderStatusEnum;
  /** Another app or the system has taken the microphone. */
  isInterrupted: boolean;
}
