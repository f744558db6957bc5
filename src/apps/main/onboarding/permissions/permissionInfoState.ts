import { create } from "zustand";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";

export interface PermissionInfoState {
  /** The keyboard in use. */
  keyboardActive: boolean;
  /** In the system's list of keyboards. */
  keyboardEnabled: boolean;
  keyboardFullAccessEnabled: boolean;
  microphoneStatus: PermissionResult;
  microphoneEnabled: boolean;
  networkStatus: PermissionResult;
  networkEnabled: boolean;
  notificationStatus: PermissionResult;
  notificationEnabled: boolean;
}

/** What the phone allows the app, as it was last asked. Nothing is stored. */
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
