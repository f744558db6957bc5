import type { StoreApi } from "zustand";
import { type BusEvent, darwinEventBusService } from "../darwinEventBusService";
import { isDeepEqual } from "../isDeepEqual";
import type { StoredValues } from "../native/stored/StoredValues";
import type { StorageKey } from "../storage/KeyValueStorage";
import { sharedStorageService } from "../storage/sharedStorageService";
import { TaskQueue } from "../tasks/TaskQueue";

type StoredValue<Key extends StorageKey<"shared">> = StoredValues["shared"][Key];

/** The members to change, or a function that returns the complete new state. */
export type StateChange<State> = Partial<NonNullable<State>> | ((base: State) => State);

export function applyStateChange<State>(base: State, change: StateChange<State>): State {
  return typeof change === "function" ? change(base) : { ...base, ...change };
}

export interface RecordStorage<Stored> {
  read(): Promise<Stored | null>;
  write(record: Stored): Promise<void>;
}

interface SharedRecordOptions<State, Key extends StorageKey<"shared">> {
  key: Key;
  /**
   * Event to send after each write, so that the other app reads the record again. Without an event,
   * the other app reads the record only when it needs it.
   */
  event?: BusEvent;
  /**
   * Custom storage for a record that both apps change. By default, the record is stored directly
   * under `key`.
   */
  storage?: RecordStorage<StoredValue<Key>>;
  /**
   * Converts the stored value to the state in this app's store. `stored` is null if there is no
   * value.
   */
  toState(stored: StoredValue<Key> | null): State;
  /**
   * Combines the stored value with this app's current state before a change is applied.
   * `lastSynced` is the value that this app last read or wrote. By default, members of the current
   * state take precedence.
   */
  merge?(stored: StoredValue<Key>, currentState: State, lastSynced: StoredValue<Key> | null): State;
}

/**
 * A record in the shared storage. Each app has a copy of it in its own zustand store. Reads and
 * writes run one after another, so that no update is lost.
 *
 * `replace` changes the store immediately, before the record is written. Reads and updates that
 * started earlier then leave the store unchanged.
 */
export class SharedRecord<State extends StoredValue<Key>, Key extends StorageKey<"shared">> {
  readonly #queue = new TaskQueue();
  #replaceCount = 0;
  /** The value as last read or written by this app. */
  #lastSynced: StoredValue<Key> | null = null;

  constructor(
    private readonly store: Pick<StoreApi<State>, "getState" | "setState">,
    private readonly options: SharedRecordOptions<State, Key>,
  ) {}

  /** Loads the stored record into this app's store. */
  readonly sync = (): Promise<State> => {
    const isStillCurrent = this.#createReplaceGuard();
    return this.#queue.run(async () => {
      const nextState = this.options.toState(await this.#read());
      // An app also receives the events for its own writes. Skip those, because they would only
      // re-render its screens.
      const hasChanged = !isDeepEqual(nextState, this.store.getState());
      if (hasChanged && isStillCurrent()) this.store.setState(nextState, true);
      return this.store.getState();
    });
  };

  /** Changes the stored record and this app's store, then notifies the other app. */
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
      const nextState = applyStateChange(
        stored === null ? currentState : merge(stored, currentState, lastSynced),
        change,
      );
      if (!isStillCurrent()) return nextState;
      this.store.setState(nextState, true);
      return this.#write(this.store.getState());
    });
    await this.#emitEvent();
    return nextState;
  };

  readonly replace = async (state: State): Promise<State> => {
    this.#replaceCount++;
    this.store.setState(state, true);
    // The store may have adjusted the state. Write the adjusted state, so that both apps have the
    // same one.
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

  async #write(state: State): Promise<State> {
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
