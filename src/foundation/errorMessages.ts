/** Keys of the catalogues: translated where the message is shown, in the language of that time. */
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

/** Stands in parentheses before a failure's text. */
export enum TalvoranErrorCodeEnum {
  /** A failure status without a message of its own. */
  FETCH_TYPE_ERROR = 1001,
  /** A failed reply without a message. */
  FETCH_DATA_ERROR = 1002,
  /** No usable reply at all. */
  FETCH_OTHER_ERROR = 1003,
  UPLOAD_DOCUMENT_ERROR = 1011,
  CREATE_DOCUMENT_ERROR = 1012,
}

/** Never translated: support reads them, whatever the person's language. */
export const TALVORAN_ERROR_MESSAGES = {
  POOR_INTERNET_CONNECTED: "Poor internet connection",
  NO_INTERNET_CONNECTION: "No internet connection",
  SOMETHING_WENT_WRONG:
    "Something went wrong, please try again. If this issue persists, contact us via email.",
} as const;
