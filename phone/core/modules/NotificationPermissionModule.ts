import type { NotificationPermissionModuleSpec } from "../../../src/foundation/native/NotificationPermissionModule";
import type { Phone } from "../Phone";
import { getAndroidVersion } from "./DeviceInfoModule";

export class NotificationPermissionModule implements NotificationPermissionModuleSpec {
  constructor(private readonly phone: Phone) {}

  async checkNotificationPermission() {
    const { apiLevel, permissions } = this.phone.settings.current;
    return { isAndroid13Plus: apiLevel >= 33, enabled: permissions.notifications === "granted" };
  }

  async openNotificationSettings() {
    this.phone.openSettings("notifications");
    return { code: 0, message: "" };
  }

  async getAndroidVersion() {
    return getAndroidVersion(this.phone.settings.current.apiLevel);
  }
}
