import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface NotificationPermissionCheck {
  /** From there on notifications are a permission that is asked for while the app runs. */
  isAndroid13Plus: boolean;
  enabled: boolean;
}

/** For Android 12 and older. */
export interface NotificationPermissionModuleSpec extends TurboModule {
  checkNotificationPermission(): Promise<NotificationPermissionCheck | null>;
  openNotificationSettings(): Promise<NativeResult | null>;
  getAndroidVersion(): Promise<string>;
}

/** Only the main app has it. */
export const NotificationPermissionModule =
  TurboModuleRegistry.get<NotificationPermissionModuleSpec>("NotificationPermissionModule");
