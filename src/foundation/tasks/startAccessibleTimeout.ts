import { AccessibilityInfo } from "react-native";
import { fireAndForget } from "./fireAndForget";

/**
 * Closes something with a button in it after this time. Users who need longer to reach the
 * button get the time that Android recommends for them. Returns a function that cancels it.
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
