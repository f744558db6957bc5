/**
 * Descriptions of WebSocket close codes, for connections that the server closes without a reason.
 */
export const WEBSOCKET_CLOSE_REASONS: Readonly<Record<number, string>> = {
  1000: "Normal closure",
  1001: "Going away",
  1002: "Protocol error",
  1003: "Unsupported data",
  1004: "Reserved",
  1005: "No status received",
  1006: "Abnormal closure",
  1007: "Invalid frame payload data",
  1008: "Policy violation",
  1009: "Message too big",
  1010: "Mandatory extension",
  1011: "Internal server error",
  1012: "Service restart",
  1013: "Try again later",
  1014: "Bad gateway",
  1015: "TLS handshake",
  3001: "Abnormal closure",
};

/**
 * WebSocket close codes that indicate a network problem. If a dictation fails because of one, the
 * user sees "Poor internet connection".
 */
export const POOR_CONNECTION_CLOSE_CODES: readonly number[] = [1000, 1001, 1005, 1006, 1012, 3001];
