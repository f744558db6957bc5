import type { RawApiResult } from "./apiTypes";
import { isServerResponse } from "./isServerResponse";

/**
 * Status codes of errors that the request's content didn't cause: unauthorized, forbidden, timeout,
 * wrong clock, and too many requests.
 */
const RETRYABLE_STATUSES = [401, 403, 408, 418, 429];

/**
 * Returns whether sending the same request again may succeed. This is the case unless the server
 * has accepted the request or rejected its content.
 */
export function isRetryable(result: RawApiResult): boolean {
  const { success, response } = result;
  if (success) return false;
  if (!response || !isServerResponse(result)) return true;
  return RETRYABLE_STATUSES.includes(response.status) || response.status >= 500;
}
