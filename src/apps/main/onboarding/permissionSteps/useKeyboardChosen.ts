import { useEffect } from "react";
import { AppState, Keyboard } from "react-native";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

const BETWEEN_CHECKS = 1000;

/** Puts the keyboard away, and looks whether Talvoran's has become the phone's own choice. */
export function useKeyboardChosen(onActive?: () => void): void {
  const latest = useLatestRef(onActive);
  useEffect(() => {
    Keyboard.dismiss();
    const check = async () => {
      if (await keyboardStatusService.isKeyboardActive()) latest.current?.();
    };
    fireAndForget(check());
    const timer = setInterval(() => fireAndForget(check()), BETWEEN_CHECKS);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") fireAndForget(check());
    });
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [latest]);
}
