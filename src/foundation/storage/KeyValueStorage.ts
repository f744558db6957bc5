import { StorageModule } from "../native/StorageModule";
import type { StoredValues, StoreName } from "../native/stored/StoredValues";

/**
 * One of the phone's two stores. A value is any JSON, stored whole and read
 * back with its types; null and an empty key look the same. What cannot be read
 * or written rejects.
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

  /** A record with a member for each key, null where the key is empty. */
  async get<Key extends StorageKey<Store>>(
    keys: Key | Key[],
  ): Promise<{ [Name in Key]: StoredValues[Store][Name] | null }> {
    const values = await StorageModule.get(this.store, typeof keys === "string" ? [keys] : keys);
    return values as { [Name in Key]: StoredValues[Store][Name] | null };
  }

  /** Stores each member under its own name. */
  async set(values: Partial<StoredValues[Store]>): Promise<void> {
    await StorageModule.set(this.store, values);
  }

  remove(key: StorageKey<Store>): Promise<void> {
    return this.removeItem(key);
  }
}

export type StorageKey<Store extends StoreName> = keyof StoredValues[Store] & string;
