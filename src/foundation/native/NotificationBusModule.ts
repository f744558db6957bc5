import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * Sends events between the two apps. Each running app receives each event once and in order. Events
 * must arrive quickly, because an app sometimes waits only 200 ms for the other app's response.
 *
 * On Android, send broadcasts with `FLAG_RECEIVER_FOREGROUND`, because others arrive half a second
 * late from Android 14 on. Restrict them to this package (`setPackage`), and register the receiver
 * in code with `RECEIVER_NOT_EXPORTED`: an event can start the recorder, but must not start a
 * process.
 */
export interface NotificationBusModuleSpec extends TurboModule {
  /** All apps that are currently listening receive the event, including the sender. */
  post(name: string): Promise<void>;
}

export interface NotificationBusEvents {
  notification: { name: string };
}

export const NotificationBusModule =
  TurboModuleRegistry.getEnforcing<NotificationBusModuleSpec>("NotificationBusModule");
