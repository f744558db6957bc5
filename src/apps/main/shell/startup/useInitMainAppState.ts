import { useEffect } from "react";
import { AppState, type AppStateStatus } from "react-native";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import type { MainAppState } from "../../../../foundation/native/stored/MainAppState";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../../../foundation/state/mainAppState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  isPIPActive,
  usePIPControlState,
} from "../../../../services/audio/pictureInPicture/pipControlStore";

/** Lets the keyboard know whether the main app is in front, behind or closed. */
export function useInitMainAppState(): void {
  useEffect(() => {
    const { replaceMainAppState, updateMainAppState } = mainAppStateActions;
    fireAndForget(appOnboardingStateActions.keepOnboardingProgress());
    const status = AppState.currentState;
    fireAndForget(replaceMainAppState(stateNow(status)));
    announce(status);
    const changes = AppState.addEventListener("change", (status) => {
      fireAndForget(updateMainAppState(stateNow(status)));
      announce(status);
    });
    return () => {
      changes.remove();
      fireAndForget(replaceMainAppState(null));
    };
  }, []);
}

const stateNow = (status: AppStateStatus): MainAppState => ({
  timestamp: Date.now(),
  status,
  isPIPActive: isPIPActive(usePIPControlState.getState()),
});

function announce(status: string): void {
  if (status === "active") fireAndForget(darwinEventBusService.emit("onAppDidActive"));
  if (status === "background") fireAndForget(darwinEventBusService.emit("onAppDidBackground"));
}
