import { useEffect } from "react";
import { AppState, type AppStateStatus } from "react-native";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import type { MainAppState } from "../../../../foundation/native/stored/MainAppState";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../../../foundation/state/mainAppState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import {
  isPIPActive,
  usePIPControlState,
} from "../../../../services/audio/pictureInPicture/pipControlStore";

/** Lets the keyboard know whether the main app is in front, behind or closed. */
export function useInitMainAppState(): void {
  useEffect(() => {
    const { replaceMainAppState, updateMainAppState } = mainAppStateActions;
    runBeside(appOnboardingStateActions.keepOnboardingProgress());
    const status = AppState.currentState;
    runBeside(replaceMainAppState(stateNow(status)));
    announce(status);
    const changes = AppState.addEventListener("change", (status) => {
      runBeside(updateMainAppState(stateNow(status)));
      announce(status);
    });
    return () => {
      changes.remove();
      runBeside(replaceMainAppState(null));
    };
  }, []);
}

const stateNow = (status: AppStateStatus): MainAppState => ({
  timestamp: Date.now(),
  status,
  isPIPActive: isPIPActive(usePIPControlState.getState()),
});

function announce(status: string): void {
  if (status === "active") runBeside(darwinEventBusService.emit("onAppDidActive"));
  if (status === "background") runBeside(darwinEventBusService.emit("onAppDidBackground"));
}
