import { useEffect, useState } from "react";
import { AppState, Keyboard } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { needsKeyboard } from "../../../../keyboard-engine/onboardingSteps";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

const BETWEEN_CHECKS = 1000;

/** Without Talvoran's keyboard an exercise cannot be done: people choose it again first. */
export function useKeyboardWatch(step: number, raiseKeyboard: () => void) {
  const [isReady, setReady] = useState(
    () => useAppSettingsState.getState().hasActiveKeyboard === true,
  );
  const latest = useLatestRef({ isReady, raiseKeyboard });
  const isWatching = isReady && needsKeyboard(step);
  useEffect(() => {
    if (!isWatching) return;
    let isChecking = false;
    const check = async () => {
      if (isChecking || AppState.currentState !== "active") return;
      isChecking = true;
      try {
        if (await keyboardStatusService.isKeyboardActive()) return;
        if (IS_IOS && latest.current.isReady) latest.current.raiseKeyboard();
        setReady(false);
      } catch (error) {
        reportFailure("[Onboarding] check keyboard failed", error);
      } finally {
        isChecking = false;
      }
    };
    fireAndForget(check());
    const timer = setInterval(() => fireAndForget(check()), BETWEEN_CHECKS);
    const subscription = Keyboard.addListener("keyboardDidShow", () => fireAndForget(check()));
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [isWatching, latest]);
  return [isReady, setReady] as const;
}
