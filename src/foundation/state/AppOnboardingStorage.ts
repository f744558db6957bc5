import { darwinEventBusService } from "../darwinEventBusService";
import { reportFailure } from "../errorReporting";
import { isDeepEqual } from "../isDeepEqual";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import { sharedStorageService } from "../storage/sharedStorageService";
import { uuidV4 } from "../uuid";
import type { RecordStorage } from "./SharedRecord";

/**
 * Maximum number of stored IDs. Between two reads by one app, the two apps write less often than
 * this.
 */
const MAX_WRITE_IDS = 20;
/**
 * The list before the first write. Its only entry lets `findMissing` find an ID that both lists have
 * in common.
 */
const NO_WRITES = ["none"];

type StateKey = keyof AppOnboardingState;

/**
 * Storage for the onboarding state, which both apps change. Each write replaces the whole record,
 * and the storage has no transactions: an app may overwrite a change that the other app has made
 * since the record was last read. Therefore, the record is stored with the IDs of the writes that
 * it is based on. An app that doesn't find the ID of its own write there makes that change again.
 */
export class AppOnboardingStorage implements RecordStorage<AppOnboardingState> {
  /** The record as this app last read or wrote it. */
  #record: AppOnboardingState = {};
  #writeIds = NO_WRITES;
  readonly #localChanges = new Map<StateKey, { value: unknown; writeId: string }>();

  async read(): Promise<AppOnboardingState | null> {
    const { appOnboardingState: record, appOnboardingStateWriteIds: writeIds } =
      await sharedStorageService.get(["appOnboardingState", "appOnboardingStateWriteIds"]);
    const knownIds = this.#writeIds;
    this.#record = record ?? {};
    this.#writeIds = writeIds ?? NO_WRITES;
    const missingIds = findMissing(knownIds, this.#writeIds);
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
      // With the old IDs, the next read tries again to restore the change.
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
 * Returns the known IDs after the last one that both lists have in common. Returns none if the
 * lists have nothing in common, because then too much has been written in between.
 */
function findMissing(knownIds: string[], writeIds: string[]): string[] {
  const lastShared = knownIds.filter((id) => writeIds.includes(id)).at(-1);
  return lastShared ? knownIds.slice(knownIds.indexOf(lastShared) + 1) : [];
}
