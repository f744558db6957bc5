import { useEffect, useState } from "react";
import { AppState, Keyboard } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { needsKeyboard } from "../../../../keyboard-engine/onboardingSteps";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

const KEYBOARD_CHECK_INTERVAL_MS = 1000;

/**
 * Returns whether Talvoran is the selected keyboard, and a setter for this state. During an
 * exercise, checks regularly whether the user has selected another keyboard. If so, they have to
 * switch back before they can continue.
 */
export function useKeyboardReadyState(step: number, showKeyboard: () => void) {
  const [isReady, setReady] = useState(
    () => useAppSettingsState.getState().hasActiveKeyboard === true,
  );
  const latestValues = useLatestRef({ isReady, showKeyboard });
  const shouldCheck = isReady && needsKeyboard(step);
  useEffect(() => {
    if (!shouldCheck) return;
    let isChecking = false;
    const checkKeyboard = async () => {
      if (isChecking || AppState.currentState !== "active") return;
      isChecking = true;
      try {
        if (await keyboardStatusService.isKeyboardActive()) return;
        if (IS_IOS && latestValues.current.isReady) latestValues.current.showKeyboard();
        setReady(false);
      } catch (error) {
        reportFailure("[Onboarding] check keyboard failed", error);
      } finally {
        isChecking = false;
      }
    };
    fireAndForget(checkKeyboard());
    const timer = setInterval(() => fireAndForget(checkKeyboard()), KEYBOARD_CHECK_INTERVAL_MS);
    const subscription = Keyboard.addListener("keyboardDidShow", () =>
      fireAndForget(checkKeyboard()),
    );
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [shouldCheck, latestValues]);
  return [isReady, setReady] as const;
}
