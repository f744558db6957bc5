import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Settings, figures and small caches, which nobody announces. The store is one
 * for both apps: the keyboard keeps no history when the main app's settings say so.
 */
export class LocalStorageService extends KeyValueStorage<"local"> {
  constructor() {
    super("local");
  }
}

export const localStorageService = new LocalStorageService();
