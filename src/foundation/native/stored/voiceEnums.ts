/**
 * Don't change the values of these enums. They are stored in the database and in shared records,
 * and the two apps send them to each other.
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
  /** The user speaks an instruction for changing existing text. */
  COMMAND = "voice_command",
  TRANSLATION = "voice_translation",
}

/** Whether a recording may start before the keyboard has read the selected text. */
export enum VoiceRecorderPolicyEnum {
  ENABLED = "enabled",
  /** The recording starts, but no audio is sent until the selected text is known. */
  OFFLINE = "offline",
  /** The recording doesn't start, because the selected text can't be read. */
  DISABLED = "disabled",
}

/** What the server is currently doing to produce the text of a dictation. */
export enum VoiceProcessModeEnum {
  THINKING = "thinking",
  SEARCHING = "searching",
}
