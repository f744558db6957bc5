import * as v from "valibot";
import { TALVORAN_BUILD_ENV } from "../../../foundation/configConstants";
import { isRecent } from "../../../foundation/isRecent";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { KEEP_NOTHING, readRetention } from "../../../services/history/retention";
import type { Suggestion } from "./fetchSuggestions";

const CAPACITY = 100;
const FRESH_FOR = TALVORAN_BUILD_ENV === "prod" ? 24 * 60 * 60 * 1000 : 60 * 1000;

interface CachedSuggestions {
  candidates: Suggestion[];
  cachedAt: number;
}

const StoredEntry = v.object({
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

/** The server's last answers, which outlive the keyboard. The least recently used leave first. */
export class SuggestionCache {
  #entries = new Map<string, CachedSuggestions>();

  async load(): Promise<void> {
    // `clear()` replaces the map, so that what is read here doesn't come back after it.
    const entries = this.#entries;
    const stored = await sharedStorageService.getItem("keyboardSuggestInfo");
    if (!Array.isArray(stored?.caches)) return;
    for (const element of stored.caches) {
      const { success, output } = v.safeParse(StoredEntry, element);
      if (success) {
        const { key, ...entry } = output;
        entries.set(key, entry);
      }
    }
  }

  get(key: string): { candidates: Suggestion[]; isExpired: boolean } | null {
    const entry = this.#entries.get(key);
    if (!entry) return null;
    // The newest use stands last.
    this.#entries.delete(key);
    this.#entries.set(key, entry);
    return {
      candidates: entry.candidates,
      isExpired: !isRecent(entry.cachedAt, FRESH_FOR),
    };
  }

  set(key: string, candidates: Suggestion[]): void {
    this.#entries.delete(key);
    this.#entries.set(key, { candidates, cachedAt: Date.now() });
    const [oldest] = this.#entries.keys();
    if (this.#entries.size > CAPACITY && oldest !== undefined) this.#entries.delete(oldest);
    fireAndForget(this.#store());
  }

  clear(): void {
    this.#entries = new Map();
    fireAndForget(this.#write());
  }

  /** While the user keeps no history, typed words stay in memory. */
  async #store(): Promise<void> {
    const { retention } = await readRetention();
    await this.#write(retention === KEEP_NOTHING ? new Map() : this.#entries);
  }

  async #write(entries = this.#entries): Promise<void> {
    const caches = [...entries].map(([key, entry]) => ({ key, ...entry }));
    await sharedStorageService.setItem("keyboardSuggestInfo", { caches });
  }
}
