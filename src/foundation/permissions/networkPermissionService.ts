import { TALVORAN_WWW_HOST } from "../configConstants";
import { fetch } from "../native/network";
import { promiseDelay } from "../tasks/promiseDelay";
import type { PermissionResult } from "./PermissionResult";

/** On Android, every app may use the network without the user's permission. */
export const NetworkPermissionModule = {
  checkCellularPermission: async (): Promise<PermissionResult> => "granted",
  isSystemAlertShowing: async (): Promise<boolean> => false,
};

export class NetworkPermissionService {
  check(): Promise<PermissionResult> {
    return NetworkPermissionModule.checkCellularPermission();
  }

  /**
   * Sends a request, because iOS asks the user for permission at an app's first request. Then waits
   * until the user has answered.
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
