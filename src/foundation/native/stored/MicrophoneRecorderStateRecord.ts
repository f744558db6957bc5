import type { MicrophoneRecorderStatusEnum } from "./microphoneEnums";

export interface MicrophoneRecorderStateRecord {
  /** Time of the last change, in milliseconds since 1970. */
  timestamp: number;
  status: MicrophoneRecorderStatusEnum;
  /** Whether another app or the system has taken the microphone. */
  isInterrupted: boolean;
}
