import { AppState } from "react-native";

/**
 * Calls back each time the app returns from the background, but not when a system window that
 * covered the app closes.
 */
export function onForeground(callback: () => void): { remove(): void } {
  let previousState = AppState.currentState;
  return AppState.addEventListener("change", (state) => {
    if (previousState === "background" && state === "active") callback();
    previousState = state;
  });
}
