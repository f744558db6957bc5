import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Data that both apps use. The other app can read a value as soon as the write has resolved. An app
 * that keeps a copy of a value is notified of changes by an event on the bus.
 */
export class SharedStorageService extends KeyValueStorage<"shared"> {
  constructor() {
    super("shared");
  }
}

export const sharedStorageService = new SharedStorageService();
