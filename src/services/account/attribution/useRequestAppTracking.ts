import { useEffect, useMemo } from "react";
import { AppState, type NativeEventSubscription } from "react-native";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { adjustActions, TRACKING_NOT_DETERMINED } from "./adjustActions";

/**
 * Asks whether the app may recognise people in other apps. Behind another
 * question of the phone it cannot ask: then it does so once more after that.
 */
class TrackingQuestion {
  #isOver = false;
  #retry?: NativeEventSubscription;

  async ask(): Promise<void> {
    this.#forgetRetry();
    const status = await adjustActions.requestAppTrackingPermission();
    if (status !== TRACKING_NOT_DETERMINED || AppState.currentState !== "inactive") return;
    this.#forgetRetry();
    if (this.#isOver) return;
    this.#retry = AppState.addEventListener("change", (state) => {
      if (state === "inactive") return;
      this.#forgetRetry();
      if (state === "active") fireAndForget(adjustActions.requestAppTrackingPermission());
    });
  }

  end(): void {
    this.#isOver = true;
    this.#forgetRetry();
  }

  #forgetRetry(): void {
    this.#retry?.remove();
    this.#retry = undefined;
  }
}

export function useRequestAppTracking() {
  const question = useMemo(() => new TrackingQuestion(), []);
  useEffect(() => () => question.end(), [question]);
  return useMemo(() => ({ requestAppTrackingWithRetry: () => question.ask() }), [question]);
}
