import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface DeviceInfoConstants extends Record<string, unknown> {
  /**
   * `Build.BRAND` in lower case. The onboarding shows what Android's settings look like on this
   * brand's devices.
   */
  brand: string;
  model: string;
  systemName: string;
  systemVersion: string;
  /** Total memory in bytes. */
  totalMemory: number;
  /** Start time of the process, in milliseconds since 1970. */
  startupTime: number;
  appVersion: string;
  buildNumber: string;
}

export interface DeviceInfo {
  architecture: string;
  processorCount: number;
  preferredLanguage: string;
  regionCode: string;
}

export interface DeviceInfoModuleSpec extends TurboModule {
  getConstants(): DeviceInfoConstants;
  /** Resolves to an ID that is the same in both apps and stays the same after a restart. */
  getDeviceId(): Promise<string>;
  getDeviceInfo(): Promise<NativeResult<DeviceInfo>>;
  getMemory(): Promise<{ used: number; total: number }>;
}

export const DeviceInfoModule =
  TurboModuleRegistry.getEnforcing<DeviceInfoModuleSpec>("DeviceInfoModule");
