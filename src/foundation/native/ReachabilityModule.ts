import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface Reachability {
  /** Null while the phone does not know yet, which counts as connected. */
  isConnected: boolean | null;
}

export interface ReachabilityModuleSpec extends TurboModule {
  getState(): Promise<Reachability>;
}

export interface ReachabilityEvents {
  /** At every change. */
  reachabilityDidChange: Reachability;
}

export const ReachabilityModule =
  TurboModuleRegistry.getEnforcing<ReachabilityModuleSpec>("ReachabilityModule");
