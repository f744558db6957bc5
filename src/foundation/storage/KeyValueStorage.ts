import { StorageModule, type StoreName } from "../native/StorageModule";

/**
 * One of the phone's two stores. A value is any JSON, stored whole and read
 * back with its types; null and an empty key look the same. What cannot be read
 * or written rejects.
 */
export class KeyValueStorage {
  constructor(private readonly store: StoreName) {}

  async getItem<Value = unknown>(key: string): Promise<Value | null> {
    const values = await StorageModule.get(this.store, [key]);
    return (values[key] ?? null) as Value | null;
  }

  async setItem(key: string, value: unknown): Promise<void> {
    await StorageModule.set(this.store, { [key]: value });
  }

  async removeItem(key: string): Promise<void> {
    await StorageModule.remove(this.store, key);
  }

  /** A record with a member for each key, null where the key is empty. */
  async get<Values extends object = Record<string, unknown>>(
    keys: string | string[],
  ): Promise<{ [Key in keyof Values]: Values[Key] | null }> {
    const values = await StorageModule.get(this.store, typeof keys === "string" ? [keys] : keys);
    return values as { [Key in keyof Values]: Values[Key] | null };
  }

  /** Stores each member under its own name. */
  async set(values: Record<string, unknown>): Promise<void> {
    await StorageModule.set(this.store, values);
  }

  remove(key: string): Promise<void> {
    return this.removeItem(key);
  }
}
