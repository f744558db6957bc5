import { useEffect } from "react";
import { AppState, Keyboard } from "react-native";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

const KEYBOARD_CHECK_INTERVAL_MS = 1000;

/**
 * Closes the keyboard, and then polls every second whether Talvoran is the selected keyboard. Calls
 * `onActive` each time that it is.
 */
export function useOnKeyboardActive(onActive?: () => void): void {
  const latestOnActive = useLatestRef(onActive);
  useEffect(() => {
    Keyboard.dismiss();
    const checkKeyboard = async () => {
      if (await keyboardStatusService.isKeyboardActive()) latestOnActive.current?.();
    };
    fireAndForget(checkKeyboard());
    const timer = setInterval(() => fireAndForget(checkKeyboard()), KEYBOARD_CHECK_INTERVAL_MS);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") fireAndForget(checkKeyboard());
    });
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [latestOnActive]);
}
