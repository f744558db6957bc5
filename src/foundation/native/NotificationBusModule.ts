import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface NotificationBusModuleSpec extends TurboModule {
  /** Every app that listens at this moment hears it, the sender included. */
  post(name: string): Promise<void>;
}

export interface NotificationBusEvents {
  notification: { name: string };
}

export const NotificationBusModule =
  TurboModuleRegistry.getEnforcing<NotificationBusModuleSpec>("NotificationBusModule");
