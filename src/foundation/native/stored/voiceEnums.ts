/**
 * The values lie in shared records, in the database and in what the apps tell
 * each other: a stored one has to stay readable, so none may change.
 */

export enum VoiceRecorderStatusEnum {
  IDLE = "idle",
  STARTING = "starting",
  RECORDING = "recording",
  PROCESSING = "processing",
  SUCCESS = "success",
  ERROR = "error",
}

export enum VoiceRecorderErrorTypeEnum {
  AUDIO_FAILED = "audio_failed",
  WEBSOCKET_ERROR = "websocket_error",
  PERMISSION_ERROR = "permission_error",
  AUTH_ERROR = "auth_error",
  NETWORK_ERROR = "network_error",
  RECORDING_LIMIT = "recording_limit",
  PROCESSING_TIMEOUT = "processing_timeout",
  UNKNOWN_ERROR = "unknown_error",
}

export enum VoiceSessionModeEnum {
  TRANSCRIPT = "voice_transcript",
  /** The speech is an instruction for the selected text. */
  COMMAND = "voice_command",
  TRANSLATION = "voice_translation",
}

/** What a start does with the recording. */
export enum VoiceRecorderPolicyEnum {
  ENABLED = "enabled",
  /** Records, and holds back what is to be sent until the selected text is known. */
  OFFLINE = "offline",
  /** The selected text could not be read: the start is given up. */
  DISABLED = "disabled",
}

/** What the server says it is doing while its answer is awaited. */
export enum VoiceProcessModeEnum {
  THINKING = "thinking",
  SEARCHING = "searching",
}
