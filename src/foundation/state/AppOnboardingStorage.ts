import { darwinEventBusService } from "../darwinEventBusService";
import { reportFailure } from "../errorReporting";
import { isDeepEqual } from "../isDeepEqual";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import { sharedStorageService } from "../storage/sharedStorageService";
import { uuidV4 } from "../uuid";
import type { RecordStorage } from "./SharedRecord";

/** Both apps together write less often between two reads of one of them. */
const MAX_WRITE_IDS = 20;
const NO_WRITES = ["none"];

type StateKey = keyof AppOnboardingState;

/**
 * Both apps change this record. Each write replaces the whole of it, and the storage module has
 * no transactions: an app may overwrite what the other one has changed since it read the record.
 * So the IDs of the writes that a record is based on are stored with it. An app that misses
 * the IDs of its own writes there makes their changes again.
 */
export class AppOnboardingStorage implements RecordStorage<AppOnboardingState> {
  /** The record as this app has last read or written it. */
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
      reportFailure("An overwritten change is only known to this app:", error);
      // The next read tries again.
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

/** The known IDs after the last one that both lists share; none when the lists are too far apart. */
function findMissing(knownIds: string[], writeIds: string[]): string[] {
  const lastShared = knownIds.filter((id) => writeIds.includes(id)).at(-1);
  return lastShared ? knownIds.slice(knownIds.indexOf(lastShared) + 1) : [];
}
