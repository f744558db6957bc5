import type { StorageModuleSpec } from "../../../src/foundation/native/StorageModule";
import type { StoreName } from "../../../src/foundation/native/stored/StoredValues";
import type { DataFolder } from "../DataFolder";

export class StorageModule implements StorageModuleSpec {
  constructor(private readonly data: DataFolder) {}

  async get(store: StoreName, keys: string[]) {
    // Return a copy, because the caller may modify it.
    return structuredClone(Object.fromEntries(keys.map((key) => [key, this.data.get(store, key)])));
  }

  async set(store: StoreName, values: Record<string, unknown>) {
    for (const [key, value] of Object.entries(values)) this.data.set(store, key, value);
  }

  async remove(store: StoreName, key: string) {
    this.data.remove(store, key);
  }
}
