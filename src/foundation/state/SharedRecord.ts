import type { StoreApi } from "zustand";
import { type BusEvent, darwinEventBusService } from "../darwinEventBusService";
import { isDeepEqual } from "../isDeepEqual";
import type { StoredValues } from "../native/stored/StoredValues";
import type { StorageKey } from "../storage/KeyValueStorage";
import { sharedStorageService } from "../storage/sharedStorageService";
import { TaskQueue } from "../tasks/TaskQueue";

type StoredValue<Key extends StorageKey<"shared">> = StoredValues["shared"][Key];

/** Some members, or a function from the record to the whole new one. */
export type StateChange<State> = Partial<NonNullable<State>> | ((base: State) => State);

export function applyChange<State>(base: State, change: StateChange<State>): State {
  return typeof change === "function" ? change(base) : { ...base, ...change };
}

export interface RecordStorage<Stored> {
  read(): Promise<Stored | null>;
  write(record: Stored): Promise<void>;
}

interface SharedRecordOptions<State, Key extends StorageKey<"shared">> {
  key: Key;
  /** Posted after each write; without one, readers look when they need the record. */
  event?: BusEvent;
  /** For a record that both apps change. By default the key is read and written as it is. */
  storage?: RecordStorage<StoredValue<Key>>;
  /** What a stored value means to this app; null stands for an empty key. */
  toState(stored: StoredValue<Key> | null): State;
  /**
   * The record that a change starts from; `lastSynced` is what this app has last read or written. By
   * default this app knows better than the storage.
   */
  merge?(stored: StoredValue<Key>, currentState: State, lastSynced: StoredValue<Key> | null): State;
}

/**
 * A record in the shared storage that each app mirrors in a store of its own.
 * Reads and writes run one after another, so that no update loses another one's
 * change. A record given to `replace` is in the store at once, before it is
 * written; what was asked for earlier then no longer touches the store.
 */
export class SharedRecord<State extends StoredValue<Key>, Key extends StorageKey<"shared">> {
  readonly #queue = new TaskQueue();
  #replaceCount = 0;
  /** What this app has last read or written. */
  #lastSynced: StoredValue<Key> | null = null;

  constructor(
    private readonly store: Pick<StoreApi<State>, "getState" | "setState">,
    private readonly options: SharedRecordOptions<State, Key>,
  ) {}

  /** Reads the key into the store. */
  readonly sync = (): Promise<State> => {
    const isStillCurrent = this.#createReplaceGuard();
    return this.#queue.run(async () => {
      const nextState = this.options.toState(await this.#read());
      // Who writes hears of it too: that must not draw the screens anew.
      const hasChanged = !isDeepEqual(nextState, this.store.getState());
      if (hasChanged && isStillCurrent()) this.store.setState(nextState, true);
      return this.store.getState();
    });
  };

  /** Merges the change into what is stored and shown, and announces it. */
  readonly update = async (change: StateChange<State>): Promise<State> => {
    const isStillCurrent = this.#createReplaceGuard();
    const nextState = await this.#queue.run(async () => {
      const lastSynced = this.#lastSynced;
      const stored = await this.#read();
      const currentState = this.store.getState();
      const {
        merge = (stored: StoredValue<Key>, currentState: State) =>
          Object.assign({}, stored, currentState),
      } = this.options;
      const nextState = applyChange(
        stored === null ? currentState : merge(stored, currentState, lastSynced),
        change,
      );
      if (!isStillCurrent()) return nextState;
      this.store.setState(nextState, true);
      return this.#write();
    });
    await this.#emitEvent();
    return nextState;
  };

  readonly replace = async (state: State): Promise<State> => {
    this.#replaceCount++;
    this.store.setState(state, true);
    // The store may have rules of its own: what it took is what both apps see.
    const acceptedState = this.store.getState();
    await this.#queue.run(() => this.#write(acceptedState));
    await this.#emitEvent();
    return acceptedState;
  };

  #createReplaceGuard(): () => boolean {
    const initialCount = this.#replaceCount;
    return () => initialCount === this.#replaceCount;
  }

  async #read(): Promise<StoredValue<Key> | null> {
    const { key, storage } = this.options;
    this.#lastSynced = storage ? await storage.read() : await sharedStorageService.getItem(key);
    return this.#lastSynced;
  }

  async #write(state = this.store.getState()): Promise<State> {
    const { key, storage } = this.options;
    if (storage) await storage.write(state);
    else await sharedStorageService.setItem(key, state);
    this.#lastSynced = state;
    return state;
  }

  async #emitEvent(): Promise<void> {
    if (this.options.event) await darwinEventBusService.emit(this.options.event);
  }
}
