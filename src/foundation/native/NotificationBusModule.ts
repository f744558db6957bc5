import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * Events between the apps. Each app that is running gets each event once and in order. The apps
 * wait only 200 ms for some answers.
 *
 * On Android, send broadcasts with `FLAG_RECEIVER_FOREGROUND`: from Android 14 on, others are half
 * a second late. Restrict them to this package (`setPackage`), and register the receiver in code
 * with `RECEIVER_NOT_EXPORTED`, since an event can start the recorder, but must start no process.
 */
export interface NotificationBusModuleSpec extends TurboModule {
  /** Every app that listens at this moment hears it, the sender included. */
  post(name: string): Promise<void>;
}

export interface NotificationBusEvents {
  notification: { name: string };
}

export const NotificationBusModule =
  TurboModuleRegistry.getEnforcing<NotificationBusModuleSpec>("NotificationBusModule");
