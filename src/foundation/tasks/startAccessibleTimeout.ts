import { AccessibilityInfo } from "react-native";
import { fireAndForget } from "./fireAndForget";

/**
 * Calls `onTimeout` after this time, to close a message. Users who need longer to read it, or to
 * reach its button, get the time that Android recommends for them. Returns a function that cancels
 * the timeout.
 */
export function startAccessibleTimeout(onTimeout: () => void, timeoutMs: number): () => void {
  let timer = setTimeout(onTimeout, timeoutMs);
  let isCancelled = false;
  const extendTimeout = (recommendedTimeoutMs: number) => {
    if (isCancelled || recommendedTimeoutMs <= timeoutMs) return;
    clearTimeout(timer);
    timer = setTimeout(onTimeout, recommendedTimeoutMs);
  };
  fireAndForget(AccessibilityInfo.getRecommendedTimeoutMillis(timeoutMs).then(extendTimeout));
  return () => {
    isCancelled = true;
    clearTimeout(timer);
  };
}
