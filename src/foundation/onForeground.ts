import { AppState } from "react-native";

/** Runs whenever the app comes back, not when it has only lain under a system window. */
export function onForeground(run: () => void): { remove(): void } {
  let before = AppState.currentState;
  return AppState.addEventListener("change", (state) => {
    if (before === "background" && state === "active") run();
    before = state;
  });
}
