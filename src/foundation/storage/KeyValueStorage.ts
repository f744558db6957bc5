import { StorageModule } from "../native/StorageModule";
import type { StoredValues, StoreName } from "../native/stored/StoredValues";

/**
 * One of the two key-value stores on the device. Values are stored as JSON. All methods reject if
 * the storage can't be read or written.
 */
export class KeyValueStorage<Store extends StoreName> {
  constructor(private readonly store: Store) {}

  async getItem<Key extends StorageKey<Store>>(key: Key): Promise<StoredValues[Store][Key] | null> {
    return (await this.get([key]))[key];
  }

  async setItem<Key extends StorageKey<Store>>(key: Key, value: StoredValues[Store][Key]) {
    await StorageModule.set(this.store, { [key]: value });
  }

  async removeItem(key: StorageKey<Store>): Promise<void> {
    await StorageModule.remove(this.store, key);
  }

  /** Returns the value of each key, or null for a key without a value. */
  async get<Key extends StorageKey<Store>>(
    keys: Key | Key[],
  ): Promise<{ [Name in Key]: StoredValues[Store][Name] | null }> {
    const values = await StorageModule.get(this.store, typeof keys === "string" ? [keys] : keys);
    return values as { [Name in Key]: StoredValues[Store][Name] | null };
  }

  /** Stores each member of `values` under its own key. */
  async set(values: Partial<StoredValues[Store]>): Promise<void> {
    await StorageModule.set(this.store, values);
  }

  remove(key: StorageKey<Store>): Promise<void> {
    return this.removeItem(key);
  }
}

export type StorageKey<Store extends StoreName> = keyof StoredValues[Store] & string;
