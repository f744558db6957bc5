import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface Reachability {
  /** Null if the device doesn't know its connection yet. The apps then act as if connected. */
  isConnected: boolean | null;
}

export interface ReachabilityModuleSpec extends TurboModule {
  getState(): Promise<Reachability>;
}

export interface ReachabilityEvents {
  /** Sent at every change of the connection. */
  reachabilityDidChange: Reachability;
}

export const ReachabilityModule =
  TurboModuleRegistry.getEnforcing<ReachabilityModuleSpec>("ReachabilityModule");
