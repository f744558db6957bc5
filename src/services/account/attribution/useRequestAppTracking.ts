import { useEffect, useMemo } from "react";
import { AppState, type NativeEventSubscription } from "react-native";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { adjustActions, TRACKING_NOT_DETERMINED } from "./adjustActions";

/**
 * Asks for permission to track the user across apps. iOS ignores the request while another system
 * dialog is open, so the request is repeated once after that dialog closes.
 */
class TrackingPermissionRequest {
  #isCancelled = false;
  #retrySubscription?: NativeEventSubscription;

  async requestWithRetry(): Promise<void> {
    this.#removeRetrySubscription();
    const status = await adjustActions.requestAppTrackingPermission();
    if (status !== TRACKING_NOT_DETERMINED || AppState.currentState !== "inactive") return;
    this.#removeRetrySubscription();
    if (this.#isCancelled) return;
    this.#retrySubscription = AppState.addEventListener("change", (state) => {
      if (state === "inactive") return;
      this.#removeRetrySubscription();
      if (state === "active") fireAndForget(adjustActions.requestAppTrackingPermission());
    });
  }

  cancel(): void {
    this.#isCancelled = true;
    this.#removeRetrySubscription();
  }

  #removeRetrySubscription(): void {
    this.#retrySubscription?.remove();
    this.#retrySubscription = undefined;
  }
}

export function useRequestAppTracking() {
  const trackingRequest = useMemo(() => new TrackingPermissionRequest(), []);
  useEffect(() => () => trackingRequest.cancel(), [trackingRequest]);
  return useMemo(
    () => ({ requestAppTrackingWithRetry: () => trackingRequest.requestWithRetry() }),
    [trackingRequest],
  );
}
