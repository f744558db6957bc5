/**
 * Translation keys of error messages. Translate them only when displaying the message, because the
 * user may have changed the language by then.
 */
export const ERROR_MESSAGES = {
  AUDIO_RECORDING_EXCEPTION: "messages__error__audio_recording_exception",
  AUDIO_SILENCE_DETECTED: "messages__error__audio_silence_detected",
  PERMISSION_MICROPHONE_REQUIRED: "messages__error__permission_microphone_required",
  PERMISSION_FULL_ACCESS_REQUIRED: "messages__error__permission_full_access_required",
  AUTH_UNAUTHORIZED: "messages__error__auth_unauthorized",
  POOR_INTERNET_CONNECTED: "messages__error__poor_internet_connected",
  NO_INTERNET_CONNECTION: "messages__error__no_internet_connection",
  SOMETHING_WENT_WRONG: "messages__error__something_went_wrong",
  TRANSCRIPT_FAILED: "messages__error__transcript_failed",
  TRANSCRIPT_ENDED: "messages__error__transcript_ended",
  CAPTURE_SELECTED_FAILED: "messages__error__capture_selected_failed",
  RECORDING_ENDED: "messages__error__recording_ended",
  SOMETHINGS_NOT_RIGHT: "messages__error__somethings_not_right",
  NO_AUDIO_FILE: "messages__error__no_audio_file",
} as const;

/**
 * Error codes that are shown in parentheses before the error message. Only `FETCH_DATA_ERROR` and
 * `FETCH_OTHER_ERROR` are in use.
 */
export enum TalvoranErrorCodeEnum {
  FETCH_TYPE_ERROR = 1001,
  /** The server reported a failure without a message. */
  FETCH_DATA_ERROR = 1002,
  /** The request failed without a usable response. */
  FETCH_OTHER_ERROR = 1003,
  UPLOAD_DOCUMENT_ERROR = 1011,
  CREATE_DOCUMENT_ERROR = 1012,
}

/**
 * Error messages that always stay in English, so that support staff can read them regardless of the
 * user's language.
 */
export const TALVORAN_ERROR_MESSAGES = {
  POOR_INTERNET_CONNECTED: "Poor internet connection",
  NO_INTERNET_CONNECTION: "No internet connection",
  SOMETHING_WENT_WRONG:
    "Something went wrong, please try again. If this issue persists, contact us via email.",
} as const;
