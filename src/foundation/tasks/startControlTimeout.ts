import { AccessibilityInfo } from "react-native";
import { fireAndForget } from "./fireAndForget";

/**
 * Closes something with a button in it after this time. Users who need longer to reach the
 * button get the time that Android recommends for them. Returns a function that cancels it.
 */
export function startControlTimeout(close: () => void, timeoutMs: number): () => void {
  let timer = setTimeout(close, timeoutMs);
  let isCancelled = false;
  const extend = (recommendedMs: number) => {
    if (isCancelled || recommendedMs <= timeoutMs) return;
    clearTimeout(timer);
    timer = setTimeout(close, recommendedMs);
  };
  fireAndForget(AccessibilityInfo.getRecommendedTimeoutMillis(timeoutMs).then(extend));
  return () => {
    isCancelled = true;
    clearTimeout(timer);
  };
}
