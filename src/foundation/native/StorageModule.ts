import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { StoreName } from "./stored/StoredValues";

/**
 * Stores JSON values for both apps. The other app must be able to read a value as soon as the
 * promise of `set` has resolved, so `SharedPreferences` isn't suitable on Android. A device must
 * encrypt the values, because they include the user's credentials.
 */
export interface StorageModuleSpec extends TurboModule {
  /** Returns null for a key without a value. */
  get(store: StoreName, keys: string[]): Promise<Record<string, unknown>>;
  set(store: StoreName, values: Record<string, unknown>): Promise<void>;
  remove(store: StoreName, key: string): Promise<void>;
}

export const StorageModule = TurboModuleRegistry.getEnforcing<StorageModuleSpec>("StorageModule");
