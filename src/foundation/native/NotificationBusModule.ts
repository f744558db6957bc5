import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * Sends events between the two apps. Each running app must receive each event exactly once and in
 * order. Delivery must be fast, because an app sometimes waits only 200 ms for a response.
 *
 * On Android, send broadcasts with `FLAG_RECEIVER_FOREGROUND`. Without this flag, they arrive half
 * a second late on Android 14 and newer. Restrict them to this package with `setPackage`. Register
 * the receiver with `RECEIVER_NOT_EXPORTED`, because events can start the recorder, so other apps
 * must not be able to send them. Register it in code instead of in the manifest, because an event
 * must not start a process.
 */
export interface NotificationBusModuleSpec extends TurboModule {
  /** Sends an event to all apps that are currently listening, including the sender. */
  post(name: string): Promise<void>;
}

export interface NotificationBusEvents {
  notification: { name: string };
}

export const NotificationBusModule =
  TurboModuleRegistry.getEnforcing<NotificationBusModuleSpec>("NotificationBusModule");
