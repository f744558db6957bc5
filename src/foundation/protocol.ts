/**
 * Constants that the apps and the server share. Header names and names in encrypted payloads are
 * hex-encoded. Decode them with `convertHexToString`.
 */

export const BROWSER_NAME_HEADER = "582d54616c766f72616e2d42726f777365722d4e616d65"; // X-Talvoran-Browser-Name
export const BROWSER_VERSION_HEADER = "582d54616c766f72616e2d42726f777365722d56657273696f6e"; // X-Talvoran-Browser-Version
export const BROWSER_MAJOR_HEADER = "582d54616c766f72616e2d42726f777365722d4d616a6f72"; // X-Talvoran-Browser-Major
export const APP_VERSION_HEADER = "582d54616c766f72616e2d4170702d56657273696f6e"; // X-Talvoran-App-Version
export const PAYLOAD_HEADER = "582d54616c766f72616e2d5061796c6f6164"; // X-Talvoran-Payload
export const UNKNOWN_BROWSER = "756e6b6e6f776e"; // unknown

/** Field names of the encrypted payload, in the order in which they are sent. */
export const PAYLOAD_FIELDS = {
  BUILD_ENV: "6275696c645f656e76", // build_env
  CLIENT_DOMAIN: "636c69656e745f646f6d61696e", // client_domain
  CLIENT_PATH: "636c69656e745f70617468", // client_path
  RANDOM: "72616e646f6d", // random
  REQ_TIME: "7265715f74696d65", // req_time
  SIGNATURE: "7369676e6174757265", // signature
  DEVICE_ID: "6465766963655f6964", // device_id
  CLIENT_MARKER: "e400198dadccc61ecf60f269941f7045145394ae", // sent as it is, without decoding
} as const;

/**
 * If the device's clock is wrong, the server rejects requests with status 418 and this error code.
 * The response's "Date" header contains the correct time.
 */
export const CLOCK_REJECTION_FIELD = "6572726f725f636f6465"; // error_code
export const CLOCK_REJECTION_CODE = "343138303034303138"; // 418004018

/** Storage key for the difference between the server's clock and the device's clock. */
export const CLOCK_OFFSET_STORAGE_KEY = "54414c564f52414e5f4150495f46455443485f54494d455f44494646"; // TALVORAN_API_FETCH_TIME_DIFF

export const CLIENT_SETTINGS_VERSION_CONFLICT = "CLIENT_SETTINGS_VERSION_CONFLICT";

/** Deep link that the sign-in page opens to return to the main app. */
export const LOGIN_LINK = "talvoran://login";

export const VOICE_SOCKET_PATH = "/rt_voice_flow";

/** Error codes with which the server closes a WebSocket or rejects a recording. */
export enum TalvoranWebSocketServerErrorCodeEnum {
  UNKNOWN_ERROR = 5000,
  MISSING_AUTH_PARAMS = 4000,
  AUTHENTICATION_ERROR = 4001,
  MAX_CONNECTIONS_REACHED = 4003,
  SIGNATURE_ERROR = 4018,
  USER_NOT_FOUND = 4404,
  AUDIO_CHUNK_TOO_SMALL = 90201,
}
