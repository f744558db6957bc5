import { cacheable } from "../../../foundation/cacheable";
import { TIME_UNITS } from "../../../foundation/configConstants";
import { reportFailure } from "../../../foundation/errorReporting";
import { isDeepEqual } from "../../../foundation/isDeepEqual";
import type {
  CategoryData,
  CategorySnapshot,
  PendingWrite,
  SettingsCategory,
} from "../../../foundation/native/stored/ClientSettings";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
import { createUserActivityMiddleware } from "../middlewares/userActivityMiddleware";
import { requestService } from "../requestService";
import type { CategoryHandler } from "./CategoryHandler";
import { type ServerCategory, syncClientSettings } from "./syncClientSettings";

/** How old the last sync has to be before the next call to the server brings a new one. */
const WEAK_SYNC_AGE = 20 * TIME_UNITS.MINUTE;
/** An edit that has met so many newer versions waits for the next edit. */
const MAX_RETRY_COUNT = 3;

const latestKey = (category: SettingsCategory) => `clientSettings.${category}` as const;
const pendingKey = (category: SettingsCategory) =>
  `clientSettings.pending_write.${category}` as const;

/**
 * Keeps settings alike on all phones of an account. An edit is stored at once and
 * sent behind; one that meets a newer version is made again on top of that. It
 * knows nothing of what the settings mean.
 */
export class ClientSettingsService {
  readonly #handlers = new Map<SettingsCategory, CategoryHandler>();
  readonly #pushing = new Set<SettingsCategory>();
  /** What reads and then writes runs here, or an edit in between would be lost. */
  readonly #records = new TaskQueue();
  /** Rises when somebody signs out: what was under way then writes nothing any more. */
  #generation = 0;

  registerCategory(category: SettingsCategory, handler: CategoryHandler): void {
    this.#handlers.set(category, handler);
  }

  /** As the person has left it, also while the server has a say of its own. */
  async getLatestSnapshot(category: SettingsCategory): Promise<CategorySnapshot | null> {
    const { latest, pending } = await this.#read(category);
    return pending ? { ...pending.intendedData, updated_at: latest?.updated_at } : latest;
  }

  /**
   * Stores an edit and answers what is stored. It goes on top of one that is still
   * unsent, even where the server's settings are shown meanwhile.
   */
  async writeCategoryData(
    category: SettingsCategory,
    edit: (current: CategorySnapshot | null) => CategorySnapshot,
  ): Promise<CategorySnapshot> {
    const written = await this.#records.run(async () => {
      const { latest, pending } = await this.#read(category);
      const snapshot = edit(await this.getLatestSnapshot(category));
      const intendedData = dataOf(snapshot);
      await store(category, snapshot, {
        intendedData,
        baseData: pending ? this.#baseOf(category, pending, intendedData) : dataOf(latest ?? {}),
        localUpdatedAt: pending?.localUpdatedAt ?? latest?.updated_at ?? 0,
        retryCount: 0,
      });
      return snapshot;
    });
    runBeside(this.pushPending(category));
    return written;
  }

  /**
   * The server may have the unsent edit without the phone knowing. What the new one
   * takes back of it counts as if it had been there before: so it is taken back there too.
   */
  #baseOf(
    category: SettingsCategory,
    { baseData, intendedData }: PendingWrite,
    baseOfReturn: CategoryData,
  ): CategoryData {
    const handler = this.#handlers.get(category);
    const back = { baseData: baseOfReturn, intended: intendedData, serverData: baseData };
    return handler ? handler.rebase(back) : baseData;
  }

  /** Sends the unsent edit, up to three times when it meets newer versions. */
  async pushPending(category: SettingsCategory): Promise<void> {
    if (this.#pushing.has(category)) return;
    this.#pushing.add(category);
    const generation = this.#generation;
    try {
      while (generation === this.#generation && (await this.#pushOnce(category, generation)));
    } catch (error) {
      reportFailure(`ClientSettingsService: pushPending(${category}) error`, error);
    } finally {
      if (generation === this.#generation) this.#pushing.delete(category);
    }
  }

  /** Whether there is more to send at once. */
  async #pushOnce(category: SettingsCategory, generation: number): Promise<boolean> {
    const handler = this.#handlers.get(category);
    const { pending: sent } = await this.#read(category);
    if (!sent || !handler) return false;
    if (sent.retryCount >= MAX_RETRY_COUNT) {
      console.warn(`ClientSettingsService: pushPending(${category}) max retries reached`);
      return false;
    }
    const result = await handler.push(sent.localUpdatedAt, sent.intendedData);
    if (result.type === "failed") {
      console.warn(`ClientSettingsService: pushPending(${category}) no data, will retry later`);
      return false;
    }
    return this.#records.run(async () => {
      if (generation !== this.#generation) return false;
      const { pending } = await this.#read(category);
      // An answer to an older edit says nothing of the newer one.
      if (!isDeepEqual(pending, sent)) return pending !== null;
      const { updatedAt, data } = result;
      const snapshot = { ...data, updated_at: updatedAt };
      if (result.type === "stored") {
        await store(category, snapshot, null);
        return false;
      }
      const { baseData, intendedData, retryCount } = sent;
      await store(category, snapshot, {
        intendedData: handler.rebase({ baseData, intended: intendedData, serverData: data }),
        baseData: data,
        localUpdatedAt: updatedAt,
        retryCount: retryCount + 1,
      });
      return true;
    });
  }

  /** Gets the server's settings and sends what is unsent. True when something new is stored. */
  syncFromServer(): Promise<boolean> {
    return this.#sync(this.#generation);
  }

  /** A call joins the sync that runs, unless that is of somebody who has signed out. */
  readonly #sync = cacheable(async (generation: number): Promise<boolean> => {
    const categories = [...this.#handlers.keys()];
    if (categories.length === 0) return false;
    try {
      const versions = await Promise.all(
        categories.map(async (category) => {
          const snapshot = await this.getLatestSnapshot(category);
          return [category, snapshot?.updated_at ?? 0] as const;
        }),
      );
      const reply = await syncClientSettings(Object.fromEntries(versions));
      if (!reply || generation !== this.#generation) {
        console.warn("ClientSettingsService: syncFromServer failed");
        return false;
      }
      await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now());
      let isChanged = false;
      for (const category of categories) {
        const server = reply[category];
        if (server && (await this.#take(category, server, generation))) isChanged = true;
      }
      return isChanged;
    } catch (error) {
      reportFailure("ClientSettingsService: syncFromServer error", error);
      return false;
    }
  });

  async #take(
    category: SettingsCategory,
    server: ServerCategory,
    generation: number,
  ): Promise<boolean> {
    const snapshot: CategorySnapshot = { ...server.data, updated_at: server.updated_at };
    const isWritten = await this.#records.run(async () => {
      const { pending } = await this.#read(category);
      const hydrate = this.#handlers.get(category)?.hydrate;
      const candidate = pending || !hydrate ? snapshot : await hydrate(snapshot);
      if (generation !== this.#generation) return false;
      if (!isDeepEqual(candidate, snapshot)) {
        await store(category, candidate, {
          intendedData: dataOf(candidate),
          baseData: dataOf(snapshot),
          localUpdatedAt: server.updated_at,
          retryCount: 0,
        });
        return true;
      }
      if (!server.data) return false;
      const isSatisfied = isDeepEqual(pending?.intendedData, dataOf(snapshot));
      await store(category, snapshot, isSatisfied ? null : pending);
      return true;
    });
    await this.pushPending(category);
    return isWritten;
  }

  /** For whoever has just done something: brings other phones' changes along now and then. */
  async checkAndTriggerWeakSync(): Promise<void> {
    const lastSyncAt = (await sharedStorageService.getItem("clientSettings.last_sync_at")) ?? 0;
    if (Date.now() - lastSyncAt >= WEAK_SYNC_AGE) await this.syncFromServer();
  }

  /** Somebody signs out: nothing of theirs stays, nor comes back with a late answer. */
  async clearAll(): Promise<void> {
    this.#generation++;
    this.#pushing.clear();
    await this.#records.run(async () => {
      const keys = [...this.#handlers.keys()].flatMap((category) => [
        latestKey(category),
        pendingKey(category),
      ]);
      await Promise.all(
        [...keys, "clientSettings.last_sync_at" as const].map((key) =>
          sharedStorageService.removeItem(key),
        ),
      );
    });
  }

  async #read(category: SettingsCategory) {
    const [latest, pending] = [latestKey(category), pendingKey(category)];
    const stored = await sharedStorageService.get([latest, pending]);
    return { latest: stored[latest], pending: stored[pending] };
  }
}

/** Both in one write: one without the other would lose an edit, or bring one back. */
const store = (
  category: SettingsCategory,
  snapshot: CategorySnapshot,
  pending: PendingWrite | null,
) => sharedStorageService.set({ [latestKey(category)]: snapshot, [pendingKey(category)]: pending });

function dataOf({ updated_at: _, ...data }: CategorySnapshot): CategoryData {
  return data;
}

export const clientSettingsService = new ClientSettingsService();

requestService.response.use(
  createUserActivityMiddleware(() => clientSettingsService.checkAndTriggerWeakSync()),
);
