import { AppState } from "react-native";

/**
 * Calls `callback` each time the app returns from the background. Closing a system dialog that
 * covered the app doesn't count.
 */
export function onForeground(callback: () => void): { remove(): void } {
  let previousState = AppState.currentState;
  return AppState.addEventListener("change", (state) => {
    if (previousState === "background" && state === "active") callback();
    previousState = state;
  });
}
