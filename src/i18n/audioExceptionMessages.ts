import { t } from "./i18n";

/** Translation keys of the messages for the recorder's error codes. */
const ERROR_MESSAGE_KEYS: Record<number, string> = {
  [-10001]: "messages__error__audio_service_start_failed",
  [-10002]: "messages__error__audio_service_stop_failed",
  [-10003]: "messages__error__audio_service_recording_failed",
  [-10004]: "messages__error__audio_service_stop_recording_failed",
  [-10005]: "messages__error__audio_service_interruption_with_exception",
  [-10100]: "messages__error__audio_service_interrupted_by_other_app",
  [-20001]: "messages__error__microphone_interrupted_by_other_app",
  [-20002]: "messages__error__microphone_resumed",
  [-20003]: "messages__error__microphone_interrupted_by_new_device",
  [-20004]: "messages__error__microphone_interrupted_by_system_state_change",
  [-20008]: "messages__error__microphone_interrupted_by_system_service_exception",
  [-20009]: "messages__error__microphone_interrupted_by_system_service_exception",
  [-30002]: "messages__error__microphone_inuse",
};

/** Codes for which the user sees only the message, without the code. */
const CODES_HIDDEN_FROM_USER = [-10100, -20002];

export function audioExceptionMessages(code?: number): string {
  // The code comes from the native module and may not be a number.
  const key = typeof code === "number" && ERROR_MESSAGE_KEYS[code];
  if (!key) return t("messages__error__audio_service_exception");
  return CODES_HIDDEN_FROM_USER.includes(code) ? t(key) : `${t(key)} (${code})`;
}
