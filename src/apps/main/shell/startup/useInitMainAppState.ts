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

/** Tells the keyboard whether the main app is in the foreground, in the background or closed. */
export function useInitMainAppState(): void {
  useEffect(() => {
    const { replaceMainAppState, updateMainAppState } = mainAppStateActions;
    fireAndForget(appOnboardingStateActions.keepOnlyOnboardingProgress());
    const status = AppState.currentState;
    fireAndForget(replaceMainAppState(createMainAppState(status)));
    emitAppStatus(status);
    const subscription = AppState.addEventListener("change", (status) => {
      fireAndForget(updateMainAppState(createMainAppState(status)));
      emitAppStatus(status);
    });
    return () => {
      subscription.remove();
      fireAndForget(replaceMainAppState(null));
    };
  }, []);
}

const createMainAppState = (status: AppStateStatus): MainAppState => ({
  timestamp: Date.now(),
  status,
  isPIPActive: isPIPActive(usePIPControlState.getState()),
});

function emitAppStatus(status: string): void {
  if (status === "active") fireAndForget(darwinEventBusService.emit("onAppDidActive"));
  if (status === "background") fireAndForget(darwinEventBusService.emit("onAppDidBackground"));
}
