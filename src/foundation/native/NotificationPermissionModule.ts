import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface NotificationPermissionCheck {
  /** From Android 13 on, apps must request the notification permission at runtime. */
  isAndroid13Plus: boolean;
  enabled: boolean;
}

/**
 * Opens the notification settings. On Android 12 and older, also checks whether notifications are
 * allowed.
 */
export interface NotificationPermissionModuleSpec extends TurboModule {
  checkNotificationPermission(): Promise<NotificationPermissionCheck | null>;
  openNotificationSettings(): Promise<NativeResult | null>;
  getAndroidVersion(): Promise<string>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const NotificationPermissionModule =
  TurboModuleRegistry.get<NotificationPermissionModuleSpec>("NotificationPermissionModule");
