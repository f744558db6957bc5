import { AppState } from "react-native";

/**
 * Calls `callback` each time the app returns from the background. On Android, an app is also in the
 * background while another activity covers it, for example a permission request.
 */
export function onForeground(callback: () => void): { remove(): void } {
  let previousState = AppState.currentState;
  return AppState.addEventListener("change", (state) => {
    if (previousState === "background" && state === "active") callback();
    previousState = state;
  });
}
