import type { AudioDeviceInfo } from "../QVAudioRecorderModule";
import type {
  VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderPolicyEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "./voiceEnums";

export interface VoiceErrorDetails {
  /** The server's, the recorder's or the socket's own code; -1 for everything else. */
  code: number;
  /** Shown to the user, in the interface language. */
  message: string;
  retryable?: boolean;
}

/** A dictation as both apps see it. Times are epoch milliseconds. */
export interface VoiceRecorderStateRecord {
  timestamp: number;
  status: VoiceRecorderStatusEnum;
  policy?: VoiceRecorderPolicyEnum;
  /** While processing: why the recording ended. */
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
