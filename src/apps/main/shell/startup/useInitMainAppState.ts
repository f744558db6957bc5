import { useEffect } from "react";
import { AppState } from "react-native";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../../../foundation/state/mainAppState";

/** Lets the keyboard know whether the main app is in front, behind or closed. */
export function useInitMainAppState(): void {
  useEffect(() => {
    const { replaceMainAppState, updateMainAppState } = mainAppStateActions;
    appOnboardingStateActions.keepOnboardingProgress();
    const status = AppState.currentState;
    replaceMainAppState({ timestamp: Date.now(), status, isPIPActive: false });
    announce(status);
    const changes = AppState.addEventListener("change", (status) => {
      updateMainAppState({ timestamp: Date.now(), status });
      announce(status);
    });
    return () => {
      changes.remove();
      replaceMainAppState(null);
    };
  }, []);
}

function announce(status: string): void {
  if (status === "active") darwinEventBusService.emit("onAppDidActive");
  if (status === "background") darwinEventBusService.emit("onAppDidBackground");
}
