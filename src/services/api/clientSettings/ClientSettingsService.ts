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

/** After this time, the next successful request to the server starts a sync. */
const WEAK_SYNC_INTERVAL_MS = 20 * TIME_UNITS.MINUTE;
const SYNC_RETRY_DELAY_MS = TIME_UNITS.MINUTE;
/** After this many version conflicts, the edit stays pending until the next sync or edit. */
const MAX_PUSH_ATTEMPTS = 3;

const getSnapshotKey = (category: SettingsCategory) => `clientSettings.${category}` as const;
const getPendingWriteKey = (category: SettingsCategory) =>
  `clientSettings.pending_write.${category}` as const;
const getAcknowledgedWriteKey = (category: SettingsCategory) =>
  `clientSettings.taken_write.${category}` as const;

/** The settings before and after a change by the user. */
type SettingsEdit = Pick<PendingWrite, "baseData" | "intendedData">;

const invertEdit = ({ baseData, intendedData }: SettingsEdit): SettingsEdit => ({
  baseData: intendedData,
  intendedData: baseData,
});

interface StoredCategory {
  /** The server's settings, as last received. */
  serverSnapshot: CategorySnapshot | null;
  /** The user's edits that the server hasn't confirmed yet. */
  pendingWrite: Required<PendingWrite> | null;
}

/**
 * Keeps an account's settings the same on all of its devices. The user sees the server's last
 * settings with the pending edits applied to them. A `CategoryHandler` knows what the settings
 * mean.
 *
 * Both apps store these records without a lock. Therefore, only the main app, where the user
 * changes settings, writes and deletes the pending edit. The keyboard can send it, too, but then
 * only stores the edit's ID.
 */
export class ClientSettingsService {
  readonly #handlers = new Map<SettingsCategory, CategoryHandler>();
  readonly #pushingCategories = new Set<SettingsCategory>();
  /**
   * Runs operations that read and then write the stored settings one at a time. Otherwise, an edit
   * between the two steps would be lost.
   */
  readonly #storageQueue = new TaskQueue();
  /**
   * Increases when the user signs out or another one signs in. Operations that started before then
   * store nothing.
   */
  #generation = 0;
  /** A value of `performance.now()`, because the user can change the device's clock. */
  #lastFailureTime = Number.NEGATIVE_INFINITY;

  /** Called after the server's settings were received. Null in the keyboard. */
  #onServerResponse: (() => void) | null = null;

  constructor() {
    onAuthChange(() => this.#invalidatePendingWork());
  }

  /**
   * The main app calls this to manage the pending edits itself. `onServerResponse` is called
   * whenever the stored settings may have changed.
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
   * Applies an edit to the settings that the user sees, stores it, and returns the new settings.
   * The edit is sent in the background.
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
      // The new pending edit includes the previous one. Its `baseData` is calculated by reverting
      // both edits, not read from the stored server settings, because these may be outdated.
      // Otherwise, a choice that they already contain would not be sent.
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
   * Shows default settings until the account's settings are known. They aren't stored as an edit,
   * because the edit would restore settings that the user has removed on another device. After the
   * first sync, this does nothing and returns false.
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

  /** Sends the pending edits, including those that the user makes in the meantime. */
  async pushPending(category: SettingsCategory): Promise<void> {
    if (this.#pushingCategories.has(category)) return;
    this.#pushingCategories.add(category);
    const generation = this.#generation;
    try {
      // Load the account's settings first. This sync also sends the edits.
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

  /** Sends an edit. After a version conflict, applies it to the newer settings and tries again. */
  async #pushWithRetries(
    category: SettingsCategory,
    writeId: string,
    generation: number,
  ): Promise<void> {
    for (let attempt = 0; attempt < MAX_PUSH_ATTEMPTS; attempt++) {
      const storedCategory = await this.#readCategory(category);
      if (getUnsentWriteId(storedCategory) !== writeId || generation !== this.#generation) return;
      const baseVersion = getSnapshotVersion(storedCategory.serverSnapshot);
      // Send the settings even if the stored server settings are the same. The server may have
      // accepted another edit whose response was lost.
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
   * Loads the server's settings, then sends the pending edits. Returns whether the server had new
   * settings.
   */
  syncFromServer(): Promise<boolean> {
    return this.#sync(this.#generation);
  }

  /** Simultaneous calls share one sync, but never the one of a previous user. */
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
   * Stores the server's settings, unless another version was stored after the request was sent. In
   * that case, the response may be outdated. `acknowledgedId` is the ID of the edit that the server
   * has accepted.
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
      // The user may have signed out in the other app without this app knowing it yet.
      updateAuth((await readUserInfo())?.auth ?? null);
      // Read the stored settings last. The other app could change them during any `await` between
      // reading and writing.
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
    // Also call this if nothing was stored here, because the keyboard may have just stored the same
    // settings.
    this.#onServerResponse?.();
    return hasNewData;
  }

  /**
   * Syncs the settings if the last sync is too old. Called after successful requests, so that
   * changes from other devices arrive while the user is active.
   */
  async checkAndTriggerWeakSync(): Promise<void> {
    if (performance.now() - this.#lastFailureTime < SYNC_RETRY_DELAY_MS) return;
    const lastSyncAt = (await sharedStorageService.getItem("clientSettings.last_sync_at")) ?? 0;
    if (!isRecent(lastSyncAt, WEAK_SYNC_INTERVAL_MS)) await this.syncFromServer();
  }

  /** Deletes all settings when the user signs out. Responses that arrive later are ignored. */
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

/** The ID of a pending edit that an older version has stored without one. */
const LEGACY_WRITE_ID = "of an older version";
/** Stands for the default settings, which a new account on the server doesn't have yet. */
const DEFAULT_SNAPSHOT_ID = "defaults";

/** Returns the ID of the edit that must be sent, or null if the server has all settings. */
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
