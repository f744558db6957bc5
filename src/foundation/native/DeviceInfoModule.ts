import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface DeviceInfoConstants extends Record<string, unknown> {
  /**
   * `Build.BRAND` in lower case. The onboarding shows Android's settings as they look on this
   * brand.
   */
  brand: string;
  model: string;
  systemName: string;
  systemVersion: string;
  /** The device's memory in bytes. */
  totalMemory: number;
  /** When the process started, in milliseconds since 1970. */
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
  /** Returns the same ID in both apps and after each restart. */
  getDeviceId(): Promise<string>;
  getDeviceInfo(): Promise<NativeResult<DeviceInfo>>;
  getMemory(): Promise<{ used: number; total: number }>;
}

export const DeviceInfoModule =
  TurboModuleRegistry.getEnforcing<DeviceInfoModuleSpec>("DeviceInfoModule");
