import { create } from "zustand";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";

export interface PermissionInfoState {
  /** Whether Talvoran is the selected keyboard. */
  keyboardActive: boolean;
  /** Whether Talvoran is enabled in the system's keyboard settings. */
  keyboardEnabled: boolean;
  keyboardFullAccessEnabled: boolean;
  microphoneStatus: PermissionResult;
  microphoneEnabled: boolean;
  networkStatus: PermissionResult;
  networkEnabled: boolean;
  notificationStatus: PermissionResult;
  notificationEnabled: boolean;
}

/** Results of the latest permission checks. They aren't stored. */
export const usePermissionInfoState = create<PermissionInfoState>()(() => ({
  keyboardActive: false,
  keyboardEnabled: false,
  keyboardFullAccessEnabled: false,
  microphoneStatus: "unavailable",
  microphoneEnabled: false,
  networkStatus: "unavailable",
  networkEnabled: false,
  notificationStatus: "unavailable",
  notificationEnabled: false,
}));
