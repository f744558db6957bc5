import type { AudioDeviceInfo } from "../QVAudioRecorderModule";
import type {
  VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderPolicyEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "./voiceEnums";

export interface VoiceErrorDetails {
  /** An error code of the server, the recorder or the socket; -1 for all other errors. */
  code: number;
  /** Shown to the user, in the interface language. */
  message: string;
  retryable?: boolean;
}

/** State of a dictation that both apps can read. Times are in milliseconds since 1970. */
export interface VoiceRecorderStateRecord {
  timestamp: number;
  status: VoiceRecorderStatusEnum;
  policy?: VoiceRecorderPolicyEnum;
  /** While the recording is being processed, the reason why it ended. */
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
