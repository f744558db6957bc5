import { VoiceRecorderErrorTypeEnum } from "../../foundation/native/stored/voiceEnums";

const { NETWORK_ERROR, PROCESSING_TIMEOUT, UNKNOWN_ERROR, WEBSOCKET_ERROR } =
  VoiceRecorderErrorTypeEnum;

/**
 * Errors after which the user can retry, because the recording is complete and only its transcript
 * is missing.
 */
export const RETRYABLE_VOICE_ERROR_TYPES: ReadonlySet<VoiceRecorderErrorTypeEnum | undefined> =
  new Set([WEBSOCKET_ERROR, NETWORK_ERROR, PROCESSING_TIMEOUT, UNKNOWN_ERROR]);
