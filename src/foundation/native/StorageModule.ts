import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { StoreName } from "./stored/StoredValues";

export interface StorageModuleSpec extends TurboModule {
  /** A key without a value reads as null. */
  get(store: StoreName, keys: string[]): Promise<Record<string, unknown>>;
  set(store: StoreName, values: Record<string, unknown>): Promise<void>;
  remove(store: StoreName, key: string): Promise<void>;
}

export const StorageModule = TurboModuleRegistry.getEnforcing<StorageModuleSpec>("StorageModule");
