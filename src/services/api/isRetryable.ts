import type { RawApiResult } from "./apiTypes";

/**
 * Unauthorized, forbidden, timed out, wrong clock, and too many requests. None of these errors is
 * caused by the content of the request.
 */
const RETRYABLE_STATUSES = [401, 403, 408, 418, 429];

/**
 * Returns whether the same request may succeed later, because the server hasn't rejected its
 * content.
 */
export function isRetryable({ response, data }: RawApiResult): boolean {
  // A response that isn't JSON doesn't come from the server, but for example from the sign-in page
  // of a hotel's Wi-Fi.
  if (!response || data === null) return true;
  return RETRYABLE_STATUSES.includes(response.status) || response.status >= 500;
}
