import { darwinEventBusService } from "../darwinEventBusService";
import { reportFailure } from "../errorReporting";
import { isDeepEqual } from "../isDeepEqual";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import { sharedStorageService } from "../storage/sharedStorageService";
import { uuidV4 } from "../uuid";
import type { RecordStorage } from "./SharedRecord";

/**
 * Maximum number of stored write IDs. After more writes than this between two reads, an app can't
 * detect that its change was overwritten.
 */
const MAX_WRITE_IDS = 20;
/**
 * Initial list of write IDs. It isn't empty, because `findMissingIds` needs an ID that both lists
 * contain.
 */
const INITIAL_WRITE_IDS = ["none"];

type StateKey = keyof AppOnboardingState;

/**
 * Stores the onboarding state without losing changes when both apps write at the same time. Each
 * write replaces the whole record, so one app can overwrite a change that the other has just made.
 *
 * To detect this, the IDs of the latest writes are stored with the record. If an app doesn't find
 * the ID of its own write there, its change was overwritten, and it applies the change again.
 */
export class AppOnboardingStorage implements RecordStorage<AppOnboardingState> {
  /** The record as last read or written by this app. */
  #record: AppOnboardingState = {};
  #writeIds = INITIAL_WRITE_IDS;
  readonly #localChanges = new Map<StateKey, { value: unknown; writeId: string }>();

  async read(): Promise<AppOnboardingState | null> {
    const { appOnboardingState: record, appOnboardingStateWriteIds: writeIds } =
      await sharedStorageService.get(["appOnboardingState", "appOnboardingStateWriteIds"]);
    const knownIds = this.#writeIds;
    this.#record = record ?? {};
    this.#writeIds = writeIds ?? INITIAL_WRITE_IDS;
    const missingIds = findMissingIds(knownIds, this.#writeIds);
    const overwrittenChanges = [...this.#localChanges]
      .filter(([, { writeId }]) => missingIds.includes(writeId))
      .map(([key, { value }]) => [key, value]);
    if (overwrittenChanges.length === 0) return record;
    const restoredState: AppOnboardingState = {
      ...record,
      ...Object.fromEntries(overwrittenChanges),
    };
    try {
      await this.write(restoredState);
      await darwinEventBusService.emit("onAppOnboardingStateUpdate");
    } catch (error) {
      reportFailure(
        "Failed to restore an onboarding change that the other app has overwritten:",
        error,
      );
      // Restore the old IDs, so that the next read detects the overwritten change again and
      // retries.
      this.#writeIds = knownIds;
    }
    return restoredState;
  }

  async write(nextState: AppOnboardingState): Promise<void> {
    const writeId = uuidV4();
    const writeIds = [...this.#writeIds, writeId].slice(-MAX_WRITE_IDS);
    await sharedStorageService.set({
      appOnboardingState: nextState,
      appOnboardingStateWriteIds: writeIds,
    });
    for (const key of Object.keys({ ...this.#record, ...nextState }) as StateKey[]) {
      const value = nextState[key];
      if (isDeepEqual(value, this.#record[key])) continue;
      this.#localChanges.set(key, { value, writeId });
    }
    this.#record = nextState;
    this.#writeIds = writeIds;
  }
}

/**
 * Returns the IDs in `knownIds` after the last one that `writeIds` also contains. These writes have
 * been overwritten. If the lists have no ID in common, there were too many writes since the last
 * read, and the result is empty.
 */
function findMissingIds(knownIds: string[], writeIds: string[]): string[] {
  const lastShared = knownIds.filter((id) => writeIds.includes(id)).at(-1);
  return lastShared ? knownIds.slice(knownIds.indexOf(lastShared) + 1) : [];
}
