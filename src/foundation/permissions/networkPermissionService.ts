import { TALVORAN_WWW_HOST } from "../configConstants";
import { fetch } from "../native/network";
import { promiseDelay } from "../tasks/promiseDelay";
import type { PermissionResult } from "./PermissionResult";

/** Every Android app may use the network; nobody is asked. */
export const NetworkPermissionModule = {
  checkCellularPermission: async (): Promise<PermissionResult> => "granted",
  isSystemAlertShowing: async (): Promise<boolean> => false,
};

export class NetworkPermissionService {
  check(): Promise<PermissionResult> {
    return NetworkPermissionModule.checkCellularPermission();
  }

  /** Where people are asked, the system does so at the first request. */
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
