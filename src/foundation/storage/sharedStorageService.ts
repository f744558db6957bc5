import { KeyValueStorage } from "./KeyValueStorage";

/**
 * What both apps see. A write is visible to the other app as soon as it has
 * resolved; whoever mirrors the value hears of it by an event on the bus.
 */
export class SharedStorageService extends KeyValueStorage<"shared"> {
  constructor() {
    super("shared");
  }
}

export const sharedStorageService = new SharedStorageService();
