import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Settings, usage statistics and small caches. Despite its name, both apps use this store: for
 * example, the keyboard reads how long to keep the history. No events are sent when a value
 * changes.
 */
export class LocalStorageService extends KeyValueStorage<"local"> {
  constructor() {
    super("local");
  }
}

export const localStorageService = new LocalStorageService();
