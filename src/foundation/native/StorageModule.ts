import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { StoreName } from "./stored/StoredValues";

/**
 * Values for both apps, as any JSON. The other app can read a value as soon as the promise of `set`
 * has resolved: on Android, `SharedPreferences` won't do. The values include the user's credential
 * and are encrypted on a phone.
 */
export interface StorageModuleSpec extends TurboModule {
  /** A key without a value reads as null. */
  get(store: StoreName, keys: string[]): Promise<Record<string, unknown>>;
  set(store: StoreName, values: Record<string, unknown>): Promise<void>;
  remove(store: StoreName, key: string): Promise<void>;
}

export const StorageModule = TurboModuleRegistry.getEnforcing<StorageModuleSpec>("StorageModule");
