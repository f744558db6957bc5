import { cacheable } from "../../../foundation/cacheable";
import { TIME_UNITS } from "../../../foundation/configConstants";
import { reportFailure } from "../../../foundation/errorReporting";
import { isDeepEqual } from "../../../foundation/isDeepEqual";
import { isRecent } from "../../../foundation/isRecent";
import type {
  CategoryData,
  CategorySnapshot,
  PendingWrite,
  SettingsCategory,
} from "../../../foundation/native/stored/ClientSettings";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
import { uuidV4 } from "../../../foundation/uuid";
import { onAuthChange, updateAuth } from "../../auth/authChanges";
import { readUserInfo } from "../../auth/userInfo";
import { createUserActivityMiddleware } from "../middlewares/userActivityMiddleware";
import { requestService } from "../requestService";
import type { CategoryHandler } from "./CategoryHandler";
import { type ServerCategory, syncClientSettings } from "./syncClientSettings";

/** How old the last sync has to be before the next call to the server brings a new one. */
const WEAK_SYNC_AGE = 20 * TIME_UNITS.MINUTE;
const PAUSE_AFTER_FAILURE = TIME_UNITS.MINUTE;
/** An edit that has met so many newer versions waits for the next sync. */
const MAX_ATTEMPTS = 3;

const latestKey = (category: SettingsCategory) => `clientSettings.${category}` as const;
const pendingKey = (category: SettingsCategory) =>
  `clientSettings.pending_write.${category}` as const;
const takenKey = (category: SettingsCategory) => `clientSettings.taken_write.${category}` as const;

/** What somebody saw before and after they changed something. */
type Edit = Pick<PendingWrite, "baseData" | "intendedData">;

const undone = ({ baseData, intendedData }: Edit): Edit => ({
  baseData: intendedData,
  intendedData: baseData,
});

interface Records {
  /** What the server has last said. */
  latest: CategorySnapshot | null;
  /** What it does not have yet. */
  pending: Required<PendingWrite> | null;
}

/**
 * Keeps settings alike on all phones of an account. What people see is their unsent
 * edit on top of what the server has last said; so neither hides the other. It knows
 * nothing of what the settings mean.
 *
 * The apps share the records without a lock. Therefore only the main app, where
 * people choose, writes the edit; the keyboard notes the name of one that it has sent.
 */
export class ClientSettingsService {
  readonly #handlers = new Map<SettingsCategory, CategoryHandler>();
  readonly #pushing = new Set<SettingsCategory>();
  /** What reads and then writes runs here, or an edit in between would be lost. */
  readonly #records = new TaskQueue();
  /** Rises when somebody signs out: what was under way then writes nothing any more. */
  #generation = 0;
  /** On a clock that nobody can set. */
  #failedAt = Number.NEGATIVE_INFINITY;

  /** Told when the server has answered. Null in the keyboard. */
  #onAnswer: (() => void) | null = null;

  constructor() {
    onAuthChange(() => this.#forgetWork());
  }

  /** For the main app: from now on edits are its own, and `onAnswer` hears of what may be new. */
  takeEdits(onAnswer: () => void): void {
    this.#onAnswer = onAnswer;
  }

  registerCategory(category: SettingsCategory, handler: CategoryHandler): void {
    this.#handlers.set(category, handler);
  }

  async getLatestSnapshot(category: SettingsCategory): Promise<CategorySnapshot | null> {
    return this.#withEdit(category, await this.#read(category));
  }

  /** Stores an edit on top of what is shown, sends it behind, and answers what is shown then. */
  async writeCategoryData(
    category: SettingsCategory,
    makeEdit: (shown: CategorySnapshot | null) => Edit,
  ): Promise<CategorySnapshot> {
    const written = await this.#records.run(async () => {
      const records = await this.#read(category);
      const { pending } = records;
      const shown = this.#withEdit(category, records);
      const edit = makeEdit(shown);
      const intendedData = this.#apply(category, edit, dataOf(shown));
      // The stored one holds all that the person has said and the server may not know, also
      // where the phone had the same already: that may be older than what the server has.
      const before = pending ? this.#apply(category, undone(pending), intendedData) : intendedData;
      const baseData = this.#apply(category, undone(edit), before);
      await sharedStorageService.setItem(pendingKey(category), {
        id: uuidV4(),
        baseData,
        intendedData,
      });
      return { ...intendedData, updated_at: shown?.updated_at };
    });
    fireAndForget(this.pushPending(category));
    return written;
  }

  /**
   * Shows these while nobody knows what the account holds. They are no edit: that
   * would bring back what was removed on another phone. False after the first sync.
   */
  async showUntilSynced(category: SettingsCategory, snapshot: CategorySnapshot): Promise<boolean> {
    const generation = this.#generation;
    if (await this.#hasSynced()) return false;
    await this.#hear(category, { asked: 0, snapshot, generation });
    return true;
  }

  #withEdit(category: SettingsCategory, { latest, pending }: Records): CategorySnapshot | null {
    if (!pending) return latest;
    return { ...this.#apply(category, pending, dataOf(latest)), updated_at: latest?.updated_at };
  }

  #apply(category: SettingsCategory, edit: Edit, serverData: CategoryData): CategoryData {
    const { baseData, intendedData: intended } = edit;
    return {
      ...serverData,
      ...this.#handlerOf(category).rebase({ baseData, intended, serverData }),
    };
  }

  /** Sends what the server does not have, and whatever is chosen meanwhile. */
  async pushPending(category: SettingsCategory): Promise<void> {
    if (this.#pushing.has(category)) return;
    this.#pushing.add(category);
    const generation = this.#generation;
    try {
      // What the account holds comes first. That sync sends the edit, too.
      if (!(await this.#hasSynced())) return fireAndForget(this.syncFromServer());
      let tried: string | null = null;
      for (;;) {
        const unsent = unsentIn(await this.#read(category));
        if (unsent === null || unsent === tried || generation !== this.#generation) return;
        tried = unsent;
        await this.#send(category, unsent, generation);
      }
    } catch (error) {
      reportFailure(`ClientSettingsService: pushPending(${category}) error`, error);
    } finally {
      if (generation === this.#generation) this.#pushing.delete(category);
    }
  }

  /** Up to three times, when it meets newer versions. */
  async #send(category: SettingsCategory, edit: string, generation: number): Promise<void> {
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
      const records = await this.#read(category);
      if (unsentIn(records) !== edit || generation !== this.#generation) return;
      const asked = versionOf(records.latest);
      // Also when the same is stored here: the server may have taken an edit unheard since.
      const data = dataOf(this.#withEdit(category, records));
      const result = await this.#handlerOf(category).push(asked, data);
      if (result.type === "failed") {
        console.warn(`ClientSettingsService: pushPending(${category}) no data, will retry later`);
        return;
      }
      const snapshot = { ...result.data, updated_at: result.updatedAt };
      const taken = result.type === "stored" ? edit : undefined;
      await this.#hear(category, { asked, snapshot, generation, taken });
      if (taken !== undefined) return;
    }
    console.warn(`ClientSettingsService: pushPending(${category}) max retries reached`);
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
      const versions: Record<string, number> = {};
      for (const category of categories) {
        versions[category] = versionOf((await this.#read(category)).latest);
      }
      const reply = await syncClientSettings(versions);
      if (generation !== this.#generation) return false;
      this.#failedAt = reply ? Number.NEGATIVE_INFINITY : performance.now();
      if (!reply) {
        console.warn("ClientSettingsService: syncFromServer failed");
        return false;
      }
      let isChanged = false;
      for (const category of categories) {
        const server = reply[category];
        const asked = versions[category] ?? 0;
        if (server && (await this.#take(category, server, asked, generation))) isChanged = true;
      }
      if (generation !== this.#generation) return false;
      await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now());
      for (const category of categories) await this.pushPending(category);
      return isChanged;
    } catch (error) {
      this.#failedAt = performance.now();
      reportFailure("ClientSettingsService: syncFromServer error", error);
      return false;
    }
  });

  async #take(
    category: SettingsCategory,
    { data, updated_at }: ServerCategory,
    asked: number,
    generation: number,
  ): Promise<boolean> {
    const snapshot = await this.#handlerOf(category).hydrate({ ...data, updated_at });
    return this.#hear(category, { asked, snapshot, generation });
  }

  /**
   * Stores what the server has said, unless another version has been stored since it was
   * asked: this one may be older. `taken` names the edit that the server has now.
   */
  async #hear(
    category: SettingsCategory,
    answer: { asked: number; snapshot: CategorySnapshot; generation: number; taken?: string },
  ): Promise<boolean> {
    const { asked, snapshot, generation, taken } = answer;
    const isNews = await this.#records.run(async () => {
      // They may have signed out in the other app, and this one not have heard of it yet.
      updateAuth((await readUserInfo())?.auth ?? null);
      // Last: the other app may store something between this and the next line that waits.
      const { latest, pending } = await this.#read(category);
      if (generation !== this.#generation) return false;
      const isNews = versionOf(latest) === asked && !isDeepEqual(latest, snapshot);
      const isSent = pending !== null && pending.id === taken;
      await sharedStorageService.set({
        ...(isNews && { [latestKey(category)]: snapshot }),
        ...(isSent &&
          (this.#onAnswer ? { [pendingKey(category)]: null } : { [takenKey(category)]: taken })),
      });
      return isNews;
    });
    // The other app may have stored the same just before.
    this.#onAnswer?.();
    return isNews;
  }

  /** For whoever has just done something: brings other phones' changes along now and then. */
  async checkAndTriggerWeakSync(): Promise<void> {
    if (performance.now() - this.#failedAt < PAUSE_AFTER_FAILURE) return;
    const lastSyncAt = (await sharedStorageService.getItem("clientSettings.last_sync_at")) ?? 0;
    if (!isRecent(lastSyncAt, WEAK_SYNC_AGE)) await this.syncFromServer();
  }

  /** Somebody signs out: nothing of theirs stays, nor comes back with a late answer. */
  async clearAll(): Promise<void> {
    this.#forgetWork();
    await this.#records.run(async () => {
      const keys = [...this.#handlers.keys()].flatMap((category) => [
        latestKey(category),
        pendingKey(category),
        takenKey(category),
      ]);
      await Promise.all(
        [...keys, "clientSettings.last_sync_at" as const].map((key) =>
          sharedStorageService.removeItem(key),
        ),
      );
    });
  }

  #forgetWork(): void {
    this.#generation++;
    this.#pushing.clear();
    this.#failedAt = Number.NEGATIVE_INFINITY;
  }

  async #hasSynced(): Promise<boolean> {
    return (await sharedStorageService.getItem("clientSettings.last_sync_at")) !== null;
  }

  #handlerOf(category: SettingsCategory): CategoryHandler {
    const handler = this.#handlers.get(category);
    if (!handler) throw new Error(`ClientSettingsService: no handler for category "${category}"`);
    return handler;
  }

  async #read(category: SettingsCategory): Promise<Records> {
    const keys = [latestKey(category), pendingKey(category), takenKey(category)] as const;
    const stored = await sharedStorageService.get([...keys]);
    const [latest, pending, taken] = keys;
    const edit = stored[pending] && { id: OLD_EDIT, ...stored[pending] };
    return { latest: stored[latest], pending: edit?.id === stored[taken] ? null : edit };
  }
}

const OLD_EDIT = "of an older version";
/** What the phone has begun with, when the account is new. */
const DEFAULTS = "defaults";

/** The name of what the server does not have; null when it has everything. */
function unsentIn({ latest, pending }: Records): string | null {
  if (pending) return pending.id;
  return latest && versionOf(latest) === 0 ? DEFAULTS : null;
}

const versionOf = (snapshot: CategorySnapshot | null): number => snapshot?.updated_at ?? 0;

function dataOf(snapshot: CategorySnapshot | null): CategoryData {
  const { updated_at: _, ...data } = snapshot ?? {};
  return data;
}

export const clientSettingsService = new ClientSettingsService();

requestService.response.use(
  createUserActivityMiddleware(() => clientSettingsService.checkAndTriggerWeakSync()),
);
