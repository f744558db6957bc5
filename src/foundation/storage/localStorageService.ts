import { KeyValueStorage } from "./KeyValueStorage";

/**
 * Settings, usage figures and small caches, for which no events are emitted. Both apps share this
 * store, despite its name. For example, the keyboard reads there how long the history is kept.
 */
export class LocalStorageService extends KeyValueStorage<"local"> {
  constructor() {
    super("local");
  }
}

export const localStorageService = new LocalStorageService();
