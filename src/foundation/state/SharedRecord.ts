import type { StoreApi } from "zustand";
import { type BusEvent, darwinEventBusService } from "../darwinEventBusService";
import { isDeepEqual } from "../isDeepEqual";
import type { StoredValues } from "../native/stored/StoredValues";
import type { KeyOf } from "../storage/KeyValueStorage";
import { sharedStorageService } from "../storage/sharedStorageService";
import { TaskQueue } from "../tasks/TaskQueue";

type Stored<Key extends KeyOf<"shared">> = StoredValues["shared"][Key];

/** Some members, or a function from the record to the whole new one. */
export type Change<State> = Partial<NonNullable<State>> | ((base: State) => State);

export function applyChange<State>(base: State, change: Change<State>): State {
  return typeof change === "function" ? change(base) : { ...base, ...change };
}

export interface RecordStorage<Stored> {
  read(): Promise<Stored | null>;
  write(record: Stored): Promise<void>;
}

interface Options<State, Key extends KeyOf<"shared">> {
  key: Key;
  /** Posted after each write; without one, readers look when they need the record. */
  event?: BusEvent;
  /** For a record that both apps change. By default the key is read and written as it is. */
  storage?: RecordStorage<Stored<Key>>;
  /** What a stored value means to this app; null stands for an empty key. */
  read(stored: Stored<Key> | null): State;
  /**
   * The record that a change starts from; `known` is what this app has last read or written. By
   * default this app knows better than the storage.
   */
  merge?(stored: Stored<Key>, own: State, known: Stored<Key> | null): State;
}

/**
 * A record in the shared storage that each app mirrors in a store of its own.
 * Reads and writes run one after another, so that no update loses another one's
 * change. A record given to `replace` is in the store at once, before it is
 * written; what was asked for earlier then no longer touches the store.
 */
export class SharedRecord<State extends Stored<Key>, Key extends KeyOf<"shared">> {
  readonly #queue = new TaskQueue();
  #replaced = 0;
  /** What this app has last read or written. */
  #known: Stored<Key> | null = null;

  constructor(
    private readonly store: Pick<StoreApi<State>, "getState" | "setState">,
    private readonly options: Options<State, Key>,
  ) {}

  /** Reads the key into the store. */
  readonly sync = (): Promise<State> => {
    const isWanted = this.#untilReplaced();
    return this.#queue.run(async () => {
      const next = this.options.read(await this.#read());
      // Who writes hears of it too: that must not draw the screens anew.
      const isNew = !isDeepEqual(next, this.store.getState());
      if (isNew && isWanted()) this.store.setState(next, true);
      return this.store.getState();
    });
  };

  /** Merges the change into what is stored and shown, and announces it. */
  readonly update = async (change: Change<State>): Promise<State> => {
    const isWanted = this.#untilReplaced();
    const next = await this.#queue.run(async () => {
      const known = this.#known;
      const stored = await this.#read();
      const own = this.store.getState();
      const { merge = (stored: Stored<Key>, own: State) => Object.assign({}, stored, own) } =
        this.options;
      const next = applyChange(stored === null ? own : merge(stored, own, known), change);
      if (!isWanted()) return next;
      this.store.setState(next, true);
      return this.#write();
    });
    await this.#announce();
    return next;
  };

  readonly replace = async (state: State): Promise<State> => {
    this.#replaced++;
    this.store.setState(state, true);
    // The store may have rules of its own: what it took is what both apps see.
    const taken = this.store.getState();
    await this.#queue.run(() => this.#write(taken));
    await this.#announce();
    return taken;
  };

  #untilReplaced(): () => boolean {
    const replaced = this.#replaced;
    return () => replaced === this.#replaced;
  }

  async #read(): Promise<Stored<Key> | null> {
    const { key, storage } = this.options;
    this.#known = storage ? await storage.read() : await sharedStorageService.getItem(key);
    return this.#known;
  }

  async #write(state = this.store.getState()): Promise<State> {
    const { key, storage } = this.options;
    if (storage) await storage.write(state);
    else await sharedStorageService.setItem(key, state);
    this.#known = state;
    return state;
  }

  async #announce(): Promise<void> {
    if (this.options.event) await darwinEventBusService.emit(this.options.event);
  }
}
