/**
 * These values are stored in shared records and in the database, and the apps send them to each
 * other. They must never change, because stored values must remain readable.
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
  /** The user speaks an instruction that changes the selected text. */
  COMMAND = "voice_command",
  TRANSLATION = "voice_translation",
}

/** How a recording starts if the keyboard has to read the selected text first. */
export enum VoiceRecorderPolicyEnum {
  ENABLED = "enabled",
  /** The recording starts, but nothing is sent until the selected text is known. */
  OFFLINE = "offline",
  /** The recording doesn't start, because the selected text couldn't be read. */
  DISABLED = "disabled",
}

/** What the server is doing while the app waits for the text. */
export enum VoiceProcessModeEnum {
  THINKING = "thinking",
  SEARCHING = "searching",
}
