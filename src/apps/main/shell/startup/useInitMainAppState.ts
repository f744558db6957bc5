import { useEffect } from "react";
import { AppState } from "react-native";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../../../foundation/state/mainAppState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { isPIPActive, usePIPControlState } from "../../../../services/audio/pipControlStore";

/** Lets the keyboard know whether the main app is in front, behind or closed. */
export function useInitMainAppState(): void {
  useEffect(() => {
    const { replaceMainAppState, updateMainAppState } = mainAppStateActions;
    runBeside(appOnboardingStateActions.keepOnboardingProgress());
    const status = AppState.currentState;
    runBeside(
      replaceMainAppState({
        timestamp: Date.now(),
        status,
        isPIPActive: isPIPActive(usePIPControlState.getState()),
      }),
    );
    announce(status);
    const changes = AppState.addEventListener("change", (status) => {
      runBeside(updateMainAppState({ timestamp: Date.now(), status }));
      announce(status);
    });
    return () => {
      changes.remove();
      runBeside(replaceMainAppState(null));
    };
  }, []);
}

function announce(status: string): void {
  if (status === "active") runBeside(darwinEventBusService.emit("onAppDidActive"));
  if (status === "background") runBeside(darwinEventBusService.emit("onAppDidBackground"));
}
