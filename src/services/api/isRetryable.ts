import type { RawApiResult } from "./apiTypes";

/** Not signed in, not signed, too slow, the wrong time, too many: none of it is about the request itself. */
const RETRYABLE_STATUSES = [401, 403, 408, 418, 429];

/** Whether the same request may still be taken later: the server has not judged this one. */
export function isRetryable({ response, data }: RawApiResult): boolean {
  // What is no JSON comes from somebody in between, such as a hotel's sign-in page.
  if (!response || data === null) return true;
  return RETRYABLE_STATUSES.includes(response.status) || response.status >= 500;
}
