import { StorageModule } from "../native/StorageModule";
import type { StoredValues, StoreName } from "../native/stored/StoredValues";

/**
 * One of the phone's two stores. A value is any JSON, stored whole and read
 * back with its types; null and an empty key look the same. What cannot be read
 * or written rejects.
 */
export class KeyValueStorage<Store extends StoreName> {
  constructor(private readonly store: Store) {}

  async getItem<Key extends KeyOf<Store>>(key: Key): Promise<StoredValues[Store][Key] | null> {
    return (await this.get([key]))[key];
  }

  async setItem<Key extends KeyOf<Store>>(key: Key, value: StoredValues[Store][Key]) {
    await StorageModule.set(this.store, { [key]: value });
  }

  async removeItem(key: KeyOf<Store>): Promise<void> {
    await StorageModule.remove(this.store, key);
  }

  /** A record with a member for each key, null where the key is empty. */
  async get<Key extends KeyOf<Store>>(
    keys: Key | Key[],
  ): Promise<{ [Each in Key]: StoredValues[Store][Each] | null }> {
    const values = await StorageModule.get(this.store, typeof keys === "string" ? [keys] : keys);
    return values as { [Each in Key]: StoredValues[Store][Each] | null };
  }

  /** Stores each member under its own name. */
  async set(values: Partial<StoredValues[Store]>): Promise<void> {
    await StorageModule.set(this.store, values);
  }

  remove(key: KeyOf<Store>): Promise<void> {
    return this.removeItem(key);
  }
}

export type KeyOf<Store extends StoreName> = keyof StoredValues[Store] & string;
