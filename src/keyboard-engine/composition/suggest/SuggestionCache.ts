import * as v from "valibot";
import { TALVORAN_BUILD_ENV } from "../../../foundation/configConstants";
import { isRecent } from "../../../foundation/isRecent";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { KEEP_NOTHING, readHistoryRetention } from "../../../services/history/retention";
import type { Suggestion } from "./fetchSuggestions";

const MAX_ENTRIES = 100;
const MAX_AGE_MS = TALVORAN_BUILD_ENV === "prod" ? 24 * 60 * 60 * 1000 : 60 * 1000;

interface CachedSuggestions {
  candidates: Suggestion[];
  cachedAt: number;
}

const StoredSuggestionsSchema = v.object({
  key: v.string(),
  candidates: v.array(
    v.object({
      text: v.string(),
      code: v.optional(v.string(), ""),
      followUps: v.exactOptional(v.array(v.string())),
    }),
  ),
  cachedAt: v.optional(v.number(), 0),
});

/** Persistent LRU cache of the server's suggestions. */
export class SuggestionCache {
  #entries = new Map<string, CachedSuggestions>();

  async loadEntries(): Promise<void> {
    // `clear()` replaces the map. If it is called while the entries load, they are added to the old
    // map and don't reappear.
    const entries = this.#entries;
    const storedCache = await sharedStorageService.getItem("keyboardSuggestInfo");
    if (!Array.isArray(storedCache?.caches)) return;
    for (const storedEntry of storedCache.caches) {
      const { success, output } = v.safeParse(StoredSuggestionsSchema, storedEntry);
      if (success) {
        const { key, ...entry } = output;
        entries.set(key, entry);
      }
    }
  }

  get(key: string): { candidates: Suggestion[]; isExpired: boolean } | null {
    const entry = this.#entries.get(key);
    if (!entry) return null;
    // Move the entry to the end of the map, because the first entry is evicted when the cache is
    // full.
    this.#entries.delete(key);
    this.#entries.set(key, entry);
    return {
      candidates: entry.candidates,
      isExpired: !isRecent(entry.cachedAt, MAX_AGE_MS),
    };
  }

  set(key: string, candidates: Suggestion[]): void {
    this.#entries.delete(key);
    this.#entries.set(key, { candidates, cachedAt: Date.now() });
    const [oldestKey] = this.#entries.keys();
    if (this.#entries.size > MAX_ENTRIES && oldestKey !== undefined)
      this.#entries.delete(oldestKey);
    fireAndForget(this.#saveEntries());
  }

  clear(): void {
    this.#entries = new Map();
    fireAndForget(this.#writeToStorage());
  }

  /**
   * Stores the cache. If the user has turned off the history, stores an empty cache instead, so
   * that typed words are only kept in memory.
   */
  async #saveEntries(): Promise<void> {
    const { retention } = await readHistoryRetention();
    await this.#writeToStorage(retention === KEEP_NOTHING ? new Map() : this.#entries);
  }

  async #writeToStorage(entries = this.#entries): Promise<void> {
    const caches = [...entries].map(([key, entry]) => ({ key, ...entry }));
    await sharedStorageService.setItem("keyboardSuggestInfo", { caches });
  }
}
