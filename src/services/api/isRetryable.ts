import type { ApiOutcome } from "./apiTypes";

/** Not signed in, not signed, too slow, the wrong time, too many: none of it is about the request itself. */
const FOR_LATER = [401, 403, 408, 418, 429];

/** Whether the same request may still be taken later: the server has not judged this one. */
export function isRetryable({ response, data }: ApiOutcome): boolean {
  // What is no JSON comes from somebody in between, such as a hotel's sign-in page.
  if (!response || data === null) return true;
  return FOR_LATER.includes(response.status) || response.status >= 500;
}
