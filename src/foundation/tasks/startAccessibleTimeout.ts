import { AccessibilityInfo } from "react-native";
import { fireAndForget } from "./fireAndForget";

/**
 * Calls `onTimeout` after `timeoutMs`, for example to dismiss a message. Waits longer if the user
 * has asked for more time to read and react in Android's accessibility settings. Returns a function
 * that cancels the timeout.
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
