import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { StoreName } from "./stored/StoredValues";

/**
 * Key-value storage for JSON values, shared by both apps. As soon as the promise of `set` has
 * resolved, the other app must be able to read the new value, so don't use `SharedPreferences` on
 * Android. Encrypt the stored values, because they include the user's credentials.
 */
export interface StorageModuleSpec extends TurboModule {
  /** Returns null for each key that has no value. */
  get(store: StoreName, keys: string[]): Promise<Record<string, unknown>>;
  set(store: StoreName, values: Record<string, unknown>): Promise<void>;
  remove(store: StoreName, key: string): Promise<void>;
}

export const StorageModule = TurboModuleRegistry.getEnforcing<StorageModuleSpec>("StorageModule");
