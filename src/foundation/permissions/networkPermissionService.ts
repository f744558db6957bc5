import { TALVORAN_WWW_HOST } from "../configConstants";
import { fetch } from "../native/network";
import { promiseDelay } from "../tasks/promiseDelay";
import type { PermissionResult } from "./PermissionResult";

/** Network permission. Needed only on iOS, and always granted on Android. */
export const NetworkPermissionModule = {
  checkCellularPermission: async (): Promise<PermissionResult> => "granted",
  isSystemAlertShowing: async (): Promise<boolean> => false,
};

export class NetworkPermissionService {
  check(): Promise<PermissionResult> {
    return NetworkPermissionModule.checkCellularPermission();
  }

  /**
   * Sends a request, because an app's first request makes iOS ask the user for permission. Then
   * waits for the user's answer.
   */
  async request(): Promise<PermissionResult> {
    fetch(TALVORAN_WWW_HOST).catch(() => {});
    while (await this.isAlertShowing()) await promiseDelay(1000);
    return this.check();
  }

  isAlertShowing(): Promise<boolean> {
    return NetworkPermissionModule.isSystemAlertShowing();
  }
}

export const networkPermissionService = new NetworkPermissionService();
