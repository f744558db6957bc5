import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface Reachability {
  /**
   * Null if the connection status isn't known yet. The apps then assume that the device is online.
   */
  isConnected: boolean | null;
}

export interface ReachabilityModuleSpec extends TurboModule {
  getState(): Promise<Reachability>;
}

export interface ReachabilityEvents {
  /** Sent each time the connection status changes. */
  reachabilityDidChange: Reachability;
}

export const ReachabilityModule =
  TurboModuleRegistry.getEnforcing<ReachabilityModuleSpec>("ReachabilityModule");
