import type { AudioDeviceInfo } from "../QVAudioRecorderModule";
import type {
  VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderPolicyEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "./voiceEnums";

export interface VoiceErrorDetails {
  /** Error code from the server, the recorder or the WebSocket. -1 for any other error. */
  code: number;
  /** Error message for the user, already translated. */
  message: string;
  retryable?: boolean;
}

/**
 * State of the current dictation, shared between both apps. Times are in milliseconds since 1970.
 */
export interface VoiceRecorderStateRecord {
  timestamp: number;
  status: VoiceRecorderStatusEnum;
  policy?: VoiceRecorderPolicyEnum;
  /**
   * Type of the error. While a recording is being processed, this is the reason why it ended, such
   * as `RECORDING_LIMIT`.
   */
  errorType?: VoiceRecorderErrorTypeEnum;
  errorDetails?: VoiceErrorDetails;
  audioId?: string;
  audioRipplesData?: number[];
  refinedText?: string;
  startRecordingTime?: number;
  stopRecordingTime?: number;
  userStartTime?: number;
  userOverTime?: number;
  recordingDeadlineTime?: number;
  shouldShowWarning?: boolean;
  jumpAppTime?: number;
  sessionMode?: VoiceSessionModeEnum;
  processMode?: VoiceProcessModeEnum;
  inputDevice?: AudioDeviceInfo;
  outputDevice?: AudioDeviceInfo;
}
