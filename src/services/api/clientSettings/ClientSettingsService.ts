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

/** Minimum time between a successful sync and the next automatic one. */
const MIN_SYNC_INTERVAL_MS = 20 * TIME_UNITS.MINUTE;
const SYNC_RETRY_DELAY_MS = TIME_UNITS.MINUTE;
/** After this many version conflicts, the app stops retrying until the next sync or edit. */
const MAX_PUSH_ATTEMPTS = 3;

const getSnapshotKey = (category: SettingsCategory) => `clientSettings.${category}` as const;
const getPendingWriteKey = (category: SettingsCategory) =>
  `clientSettings.pending_write.${category}` as const;
const getAcknowledgedWriteKey = (category: SettingsCategory) =>
  `clientSettings.taken_write.${category}` as const;

/** A change by the user: the settings before it (`baseData`) and after it (`intendedData`). */
type SettingsEdit = Pick<PendingWrite, "baseData" | "intendedData">;

const invertEdit = ({ baseData, intendedData }: SettingsEdit): SettingsEdit => ({
  baseData: intendedData,
  intendedData: baseData,
});

interface StoredCategory {
  /** The latest settings from the server. Before the first sync, these may be default settings. */
  serverSnapshot: CategorySnapshot | null;
  /** The user's edits that the server hasn't acknowledged yet. */
  pendingWrite: Required<PendingWrite> | null;
}

/**
 * Syncs an account's settings between its devices. The user sees the last settings from the server
 * with the pending edits applied to them. Each category of settings has its own `CategoryHandler`.
 *
 * The main app and the keyboard share the stored settings without a lock. To avoid conflicts, only
 * the main app writes and deletes pending edits. When the keyboard has sent a pending edit, it only
 * stores the edit's ID to mark the edit as acknowledged.
 */
export class ClientSettingsService {
  readonly #handlers = new Map<SettingsCategory, CategoryHandler>();
  readonly #pushingCategories = new Set<SettingsCategory>();
  /**
   * Runs operations on the stored settings one at a time, so that they don't overwrite each other's
   * changes.
   */
  readonly #storageQueue = new TaskQueue();
  /**
   * Increases when a user signs out or another user signs in. Operations that started earlier then
   * discard their results.
   */
  #generation = 0;
  /**
   * Time of the last failed sync. Uses `performance.now()`, because the user can change the
   * device's clock.
   */
  #lastFailureTime = Number.NEGATIVE_INFINITY;

  /** See `enableEditing`. Null in the keyboard. */
  #onServerResponse: (() => void) | null = null;

  constructor() {
    onAuthChange(() => this.#invalidatePendingWork());
  }

  /**
   * Lets this app write and delete pending edits. Only the main app calls this. `onServerResponse`
   * is called after each response with settings from the server, and after `setSnapshotUntilSynced`
   * has stored default settings.
   */
  enableEditing(onServerResponse: () => void): void {
    this.#onServerResponse = onServerResponse;
  }

  registerCategory(category: SettingsCategory, handler: CategoryHandler): void {
    this.#handlers.set(category, handler);
  }

  async getLatestSnapshot(category: SettingsCategory): Promise<CategorySnapshot | null> {
    return this.#applyPendingWrite(category, await this.#readCategory(category));
  }

  /**
   * Applies an edit to the current settings, stores it as a pending edit and returns the new
   * settings. Sends the edit in the background.
   */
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
      // The new pending edit includes the previous one. Calculate its `baseData` by reverting both
      // edits. The stored server settings may be outdated: if they already contained the user's
      // choice, the difference would be empty and the choice would not be sent.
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
   * Stores default settings until the account's settings have been loaded. They aren't stored as a
   * pending edit, because that edit would restore settings that the user has removed on another
   * device. After the first sync, does nothing and returns false.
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

  /** Sends all pending edits, including edits that the user makes while this is running. */
  async pushPending(category: SettingsCategory): Promise<void> {
    if (this.#pushingCategories.has(category)) return;
    this.#pushingCategories.add(category);
    const generation = this.#generation;
    try {
      // Load the account's settings first. The sync then sends the pending edits as well.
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

  /**
   * Sends a pending edit. After a version conflict, applies the edit to the newer settings and
   * tries again.
   */
  async #pushWithRetries(
    category: SettingsCategory,
    writeId: string,
    generation: number,
  ): Promise<void> {
    for (let attempt = 0; attempt < MAX_PUSH_ATTEMPTS; attempt++) {
      const storedCategory = await this.#readCategory(category);
      if (getUnsentWriteId(storedCategory) !== writeId || generation !== this.#generation) return;
      const baseVersion = getSnapshotVersion(storedCategory.serverSnapshot);
      // Always send the settings, even if they equal the stored server settings. The server may
      // have accepted another edit whose response was lost.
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

  /**
   * Loads the server's settings, then sends the pending edits. Resolves to true if the server had
   * new settings.
   */
  syncFromServer(): Promise<boolean> {
    return this.#sync(this.#generation);
  }

  /** Simultaneous calls share one sync, unless another user has signed in since it started. */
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
   * Stores settings from the server. Ignores them if another version was stored after the request
   * was sent, because the response may then be outdated. `acknowledgedId` is the ID of the pending
   * edit that the server has accepted.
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
      // Check the stored user, because this app may have missed a sign-out in the other app.
      updateAuth((await readUserInfo())?.auth ?? null);
      // Don't `await` anything else between reading and writing the stored settings, because the
      // other app could change them in the meantime.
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
    // Call this even if nothing was stored here, because the keyboard may have just stored the same
    // settings.
    this.#onServerResponse?.();
    return hasNewData;
  }

  /**
   * Syncs the settings unless the last sync or failure was recent. Called after successful
   * requests, so that changes from other devices arrive while the user is active. The keyboard may
   * also call this when it appears.
   */
  async checkAndTriggerWeakSync(): Promise<void> {
    if (performance.now() - this.#lastFailureTime < SYNC_RETRY_DELAY_MS) return;
    const lastSyncAt = (await sharedStorageService.getItem("clientSettings.last_sync_at")) ?? 0;
    if (!isRecent(lastSyncAt, MIN_SYNC_INTERVAL_MS)) await this.syncFromServer();
  }

  /**
   * Deletes all stored settings when the user signs out. Responses that arrive later are ignored.
   */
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

/** ID for pending edits from older versions, which didn't assign IDs. */
const LEGACY_WRITE_ID = "of an older version";
/**
 * Placeholder ID for sending the default settings of a new account that has no settings on the
 * server yet.
 */
const DEFAULT_SNAPSHOT_ID = "defaults";

/** Returns the ID of the edit that still has to be sent, or null if there is none. */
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
