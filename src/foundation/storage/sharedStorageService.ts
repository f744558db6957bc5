import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Data that both apps use. As soon as a write has resolved, the other app can read the new value.
 * After most changes, an event on the bus tells the other app to read the value again.
 */
export class SharedStorageService extends KeyValueStorage<"shared"> {
  constructor() {
    super("shared");
  }
}

export const sharedStorageService = new SharedStorageService();
