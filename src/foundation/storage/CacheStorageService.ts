import { isRecent } from "../isRecent";
import type { StoredValues, StoreName } from "../native/stored/StoredValues";
import type { KeyValueStorage, StorageKey } from "./KeyValueStorage";
import { localStorageService } from "./localStorageService";

export interface CacheOptions<Store extends StoreName> {
  saveKey: StorageKey<Store>;
  /**
   * Lifetime of an entry in milliseconds, or a function that returns whether an entry with this
   * sync time is still valid.
   */
  cacheTime: number | ((syncTime: string) => boolean);
  formatTime?: (date: Date) => string;
}

export interface CacheEntry<Data> {
  data: Data | null;
  /** Time of the last sync. Null after a reset, missing before the first sync. */
  syncTime?: string | null;
  [member: string]: unknown;
}

type Stored<Store extends StoreName> = StoredValues[Store][StorageKey<Store>];

export type CacheState<Data> = CacheEntry<Data> & {
  expired: boolean;
  /** Whether the data is valid now, but was missing or expired at the previous read. */
  firstCache: boolean;
};

/** Caches a value together with the time of its last sync. */
export class CacheStorageService<Data, Store extends StoreName = "local"> {
  static readonly HOURLY = 60 * 60 * 1000;
  static readonly DAILY = 24 * CacheStorageService.HOURLY;
  static readonly MONTHLY = 30 * CacheStorageService.DAILY;

  #lastExpiredValue: boolean | undefined;

  constructor(
    private readonly options: CacheOptions<Store>,
    private readonly storageService = localStorageService as KeyValueStorage<StoreName> as KeyValueStorage<Store>,
  ) {}

  async get(): Promise<CacheState<Data>> {
    const entry = await this.#read();
    const expired = !entry?.syncTime || this.#isExpired(entry.syncTime);
    const firstCache = this.#lastExpiredValue === true && !expired;
    this.#lastExpiredValue = expired;
    const { data = null, syncTime = null } = entry ?? {};
    return { ...entry, data, syncTime, expired, firstCache };
  }

  /** Stores data, but keeps the old sync time unless `extra` contains a new one. */
  async set(data: Data | null, extra: Record<string, unknown> = {}): Promise<CacheState<Data>> {
    const syncTime = (await this.#read())?.syncTime;
    const entry: CacheEntry<Data> = { syncTime, ...extra, data };
    await this.storageService.setItem(this.options.saveKey, entry as Stored<Store>);
    return this.get();
  }

  /** Stores data with the current time as its sync time. */
  sync(data: Data, extra?: Record<string, unknown>): Promise<CacheState<Data>> {
    const { formatTime = (date: Date) => date.toISOString() } = this.options;
    return this.set(data, { syncTime: formatTime(new Date()), ...extra });
  }

  /** Marks the entry as expired, but keeps its data. */
  async reset(): Promise<void> {
    const entry = await this.#read();
    if (entry) await this.set(entry.data, { syncTime: null });
  }

  clear(): Promise<void> {
    return this.storageService.remove(this.options.saveKey);
  }

  async #read(): Promise<CacheEntry<Data> | null> {
    const stored: unknown = await this.storageService.getItem(this.options.saveKey);
    return stored as CacheEntry<Data> | null;
  }

  #isExpired(syncTime: string): boolean {
    const { cacheTime } = this.options;
    if (typeof cacheTime === "function") return !cacheTime(syncTime);
    return !isRecent(new Date(syncTime).getTime(), cacheTime);
  }
}
