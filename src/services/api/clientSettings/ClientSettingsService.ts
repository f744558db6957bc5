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
const WEAK_SYNC_INTERVAL_MS = 20 * TIME_UNITS.MINUTE;
const SYNC_RETRY_DELAY_MS = TIME_UNITS.MINUTE;
/** An edit that has met so many newer versions waits for the next sync. */
const MAX_PUSH_ATTEMPTS = 3;

const getSnapshotKey = (category: SettingsCategory) => `clientSettings.${category}` as const;
const getPendingWriteKey = (category: SettingsCategory) =>
  `clientSettings.pending_write.${category}` as const;
const getAcknowledgedWriteKey = (category: SettingsCategory) =>
  `clientSettings.taken_write.${category}` as const;

/** What somebody saw before and after they changed something. */
type SettingsEdit = Pick<PendingWrite, "baseData" | "intendedData">;

const invertEdit = ({ baseData, intendedData }: SettingsEdit): SettingsEdit => ({
  baseData: intendedData,
  intendedData: baseData,
});

interface StoredCategory {
  /** What the server has last said. */
  serverSnapshot: CategorySnapshot | null;
  /** What it does not have yet. */
  pendingWrite: Required<PendingWrite> | null;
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
  readonly #pushingCategories = new Set<SettingsCategory>();
  /** What reads and then writes runs here, or an edit in between would be lost. */
  readonly #storageQueue = new TaskQueue();
  /** Rises when somebody signs out: what was under way then writes nothing any more. */
  #generation = 0;
  /** On a clock that nobody can set. */
  #lastFailureTime = Number.NEGATIVE_INFINITY;

  /** Told when the server has answered. Null in the keyboard. */
  #onServerResponse: (() => void) | null = null;

  constructor() {
    onAuthChange(() => this.#invalidatePendingWork());
  }

  /** For the main app: from now on edits are its own, and `onServerResponse` hears of what may be new. */
  enableEditing(onServerResponse: () => void): void {
    this.#onServerResponse = onServerResponse;
  }

  registerCategory(category: SettingsCategory, handler: CategoryHandler): void {
    this.#handlers.set(category, handler);
  }

  async getLatestSnapshot(category: SettingsCategory): Promise<CategorySnapshot | null> {
    return this.#applyPendingWrite(category, await this.#readCategory(category));
  }

  /** Stores an edit on top of what is shown, sends it behind, and answers what is shown then. */
  async writeCategoryData(
    category: SettingsCategory,
    createEdit: (current: CategorySnapshot | null) => SettingsEdit,
  ): Promise<CategorySnapshot> {
    const newSnapshot = await this.#storageQueue.run(async () => {
      const storedCategory = await this.#readCategory(category);
      const { pendingWrite } = storedCategory;
      const current = this.#applyPendingWrite(category, storedCategory);
      const edit = createEdit(current);
      const intendedData = this.#rebaseEdit(category, edit, getSnapshotData(current));
      // The stored one holds all that the person has said and the server may not know, also
      // where the phone had the same already: that may be older than what the server has.
      const dataWithoutPendingWrite = pendingWrite
        ? this.#rebaseEdit(category, invertEdit(pendingWrite), intendedData)
        : intendedData;
      const baseData = this.#rebaseEdit(category, invertEdit(edit), dataWithoutPendingWrite);
      await sharedStorageService.setItem(getPendingWriteKey(category), {
        id: uuidV4(),
        baseData,
        intendedData,
      });
      return { ...intendedData, updated_at: current?.updated_at };
    });
    fireAndForget(this.pushPending(category));
    return newSnapshot;
  }

  /**
   * Shows these while nobody knows what the account holds. They are no edit: that
   * would bring back what was removed on another phone. False after the first sync.
   */
  async setSnapshotUntilSynced(
    category: SettingsCategory,
    snapshot: CategorySnapshot,
  ): Promise<boolean> {
    const generation = this.#generation;
    if (await this.#hasSynced()) return false;
    await this.#storeServerSnapshot(category, { baseVersion: 0, snapshot, generation });
    return true;
  }

  #applyPendingWrite(
    category: SettingsCategory,
    { serverSnapshot, pendingWrite }: StoredCategory,
  ): CategorySnapshot | null {
    if (!pendingWrite) return serverSnapshot;
    return {
      ...this.#rebaseEdit(category, pendingWrite, getSnapshotData(serverSnapshot)),
      updated_at: serverSnapshot?.updated_at,
    };
  }

  #rebaseEdit(
    category: SettingsCategory,
    edit: SettingsEdit,
    serverData: CategoryData,
  ): CategoryData {
    const { baseData, intendedData: intended } = edit;
    return {
      ...serverData,
      ...this.#getHandler(category).rebase({ baseData, intended, serverData }),
    };
  }

  /** Sends what the server does not have, and whatever is chosen meanwhile. */
  async pushPending(category: SettingsCategory): Promise<void> {
    if (this.#pushingCategories.has(category)) return;
    this.#pushingCategories.add(category);
    const generation = this.#generation;
    try {
      // What the account holds comes first. That sync sends the edit, too.
      if (!(await this.#hasSynced())) return fireAndForget(this.syncFromServer());
      let lastWriteId: string | null = null;
      for (;;) {
        const unsentWriteId = getUnsentWriteId(await this.#readCategory(category));
        if (
          unsentWriteId === null ||
          unsentWriteId === lastWriteId ||
          generation !== this.#generation
        )
          return;
        lastWriteId = unsentWriteId;
        await this.#pushWithRetries(category, unsentWriteId, generation);
      }
    } catch (error) {
      reportFailure(`ClientSettingsService: pushPending(${category}) error`, error);
    } finally {
      if (generation === this.#generation) this.#pushingCategories.delete(category);
    }
  }

  /** Up to three times, when it meets newer versions. */
  async #pushWithRetries(
    category: SettingsCategory,
    writeId: string,
    generation: number,
  ): Promise<void> {
    for (let attempt = 0; attempt < MAX_PUSH_ATTEMPTS; attempt++) {
      const storedCategory = await this.#readCategory(category);
      if (getUnsentWriteId(storedCategory) !== writeId || generation !== this.#generation) return;
      const baseVersion = getSnapshotVersion(storedCategory.serverSnapshot);
      // Also when the same is stored here: the server may have taken an edit unheard since.
      const data = getSnapshotData(this.#applyPendingWrite(category, storedCategory));
      const result = await this.#getHandler(category).push(baseVersion, data);
      if (result.type === "failed") {
        console.warn(`ClientSettingsService: pushPending(${category}) no data, will retry later`);
        return;
      }
      const snapshot = { ...result.data, updated_at: result.updatedAt };
      const acknowledgedId = result.type === "stored" ? writeId : undefined;
      await this.#storeServerSnapshot(category, {
        baseVersion,
        snapshot,
        generation,
        acknowledgedId,
      });
      if (acknowledgedId !== undefined) return;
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
        versions[category] = getSnapshotVersion(
          (await this.#readCategory(category)).serverSnapshot,
        );
      }
      const serverCategories = await syncClientSettings(versions);
      if (generation !== this.#generation) return false;
      this.#lastFailureTime = serverCategories ? Number.NEGATIVE_INFINITY : performance.now();
      if (!serverCategories) {
        console.warn("ClientSettingsService: syncFromServer failed");
        return false;
      }
      let isChanged = false;
      for (const category of categories) {
        const serverCategory = serverCategories[category];
        const baseVersion = versions[category] ?? 0;
        if (
          serverCategory &&
          (await this.#storeServerCategory(category, serverCategory, baseVersion, generation))
        )
          isChanged = true;
      }
      if (generation !== this.#generation) return false;
      await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now());
      for (const category of categories) await this.pushPending(category);
      return isChanged;
    } catch (error) {
      this.#lastFailureTime = performance.now();
      reportFailure("ClientSettingsService: syncFromServer error", error);
      return false;
    }
  });

  async #storeServerCategory(
    category: SettingsCategory,
    { data, updated_at }: ServerCategory,
    baseVersion: number,
    generation: number,
  ): Promise<boolean> {
    const snapshot = await this.#getHandler(category).hydrate({ ...data, updated_at });
    return this.#storeServerSnapshot(category, { baseVersion, snapshot, generation });
  }

  /**
   * Stores what the server has said, unless another version has been stored since it was
   * asked: this one may be older. `acknowledgedId` names the edit that the server has now.
   */
  async #storeServerSnapshot(
    category: SettingsCategory,
    response: {
      baseVersion: number;
      snapshot: CategorySnapshot;
      generation: number;
      acknowledgedId?: string;
    },
  ): Promise<boolean> {
    const { baseVersion, snapshot, generation, acknowledgedId } = response;
    const hasNewData = await this.#storageQueue.run(async () => {
      // They may have signed out in the other app, and this one not have heard of it yet.
      updateAuth((await readUserInfo())?.auth ?? null);
      // Last: the other app may store something between this and the next line that waits.
      const { serverSnapshot, pendingWrite } = await this.#readCategory(category);
      if (generation !== this.#generation) return false;
      const isNewSnapshot =
        getSnapshotVersion(serverSnapshot) === baseVersion &&
        !isDeepEqual(serverSnapshot, snapshot);
      const isAcknowledged = pendingWrite !== null && pendingWrite.id === acknowledgedId;
      await sharedStorageService.set({
        ...(isNewSnapshot && { [getSnapshotKey(category)]: snapshot }),
        ...(isAcknowledged &&
          (this.#onServerResponse
            ? { [getPendingWriteKey(category)]: null }
            : { [getAcknowledgedWriteKey(category)]: acknowledgedId })),
      });
      return isNewSnapshot;
    });
    // The other app may have stored the same just before.
    this.#onServerResponse?.();
    return hasNewData;
  }

  /** For whoever has just done something: brings other phones' changes along now and then. */
  async checkAndTriggerWeakSync(): Promise<void> {
    if (performance.now() - this.#lastFailureTime < SYNC_RETRY_DELAY_MS) return;
    const lastSyncAt = (await sharedStorageService.getItem("clientSettings.last_sync_at")) ?? 0;
    if (!isRecent(lastSyncAt, WEAK_SYNC_INTERVAL_MS)) await this.syncFromServer();
  }

  /** Somebody signs out: nothing of theirs stays, nor comes back with a late answer. */
  async clearAll(): Promise<void> {
    this.#invalidatePendingWork();
    await this.#storageQueue.run(async () => {
      const keys = [...this.#handlers.keys()].flatMap((category) => [
        getSnapshotKey(category),
        getPendingWriteKey(category),
        getAcknowledgedWriteKey(category),
      ]);
      await Promise.all(
        [...keys, "clientSettings.last_sync_at" as const].map((key) =>
          sharedStorageService.removeItem(key),
        ),
      );
    });
  }

  #invalidatePendingWork(): void {
    this.#generation++;
    this.#pushingCategories.clear();
    this.#lastFailureTime = Number.NEGATIVE_INFINITY;
  }

  async #hasSynced(): Promise<boolean> {
    return (await sharedStorageService.getItem("clientSettings.last_sync_at")) !== null;
  }

  #getHandler(category: SettingsCategory): CategoryHandler {
    const handler = this.#handlers.get(category);
    if (!handler) throw new Error(`ClientSettingsService: no handler for category "${category}"`);
    return handler;
  }

  async #readCategory(category: SettingsCategory): Promise<StoredCategory> {
    const keys = [
      getSnapshotKey(category),
      getPendingWriteKey(category),
      getAcknowledgedWriteKey(category),
    ] as const;
    const storedValues = await sharedStorageService.get([...keys]);
    const [snapshotKey, pendingWriteKey, acknowledgedWriteKey] = keys;
    const pendingWrite = storedValues[pendingWriteKey] && {
      id: LEGACY_WRITE_ID,
      ...storedValues[pendingWriteKey],
    };
    return {
      serverSnapshot: storedValues[snapshotKey],
      pendingWrite: pendingWrite?.id === storedValues[acknowledgedWriteKey] ? null : pendingWrite,
    };
  }
}

const LEGACY_WRITE_ID = "of an older version";
/** What the phone has begun with, when the account is new. */
const DEFAULT_SNAPSHOT_ID = "defaults";

/** The name of what the server does not have; null when it has everything. */
function getUnsentWriteId({ serverSnapshot, pendingWrite }: StoredCategory): string | null {
  if (pendingWrite) return pendingWrite.id;
  return serverSnapshot && getSnapshotVersion(serverSnapshot) === 0 ? DEFAULT_SNAPSHOT_ID : null;
}

const getSnapshotVersion = (snapshot: CategorySnapshot | null): number => snapshot?.updated_at ?? 0;

function getSnapshotData(snapshot: CategorySnapshot | null): CategoryData {
  const { updated_at: _, ...data } = snapshot ?? {};
  return data;
}

export const clientSettingsService = new ClientSettingsService();

requestService.response.use(
  createUserActivityMiddleware(() => clientSettingsService.checkAndTriggerWeakSync()),
);
