import { AppState } from "react-native";

/** Runs whenever the app comes back, not when it has only lain under a system window. */
export function onForeground(callback: () => void): { remove(): void } {
  let previousState = AppState.currentState;
  return AppState.addEventListener("change", (state) => {
    if (previousState === "background" && state === "active") callback();
    previousState = state;
  });
}
