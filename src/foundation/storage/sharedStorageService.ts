import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Data that both apps use. As soon as a write has resolved, the other app can read the new value.
 * If an app keeps a copy of a value, an event on the bus tells it to read the value again.
 */
export class SharedStorageService extends KeyValueStorage<"shared"> {
  constructor() {
    super("shared");
  }
}

export const sharedStorageService = new SharedStorageService();
