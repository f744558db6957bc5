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

type Member = keyof AppOnboardingState;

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
  readonly #ownChanges = new Map<Member, { value: unknown; writeId: string }>();

  async read(): Promise<AppOnboardingState | null> {
    const { appOnboardingState: record, appOnboardingStateWriteIds: writeIds } =
      await sharedStorageService.get(["appOnboardingState", "appOnboardingStateWriteIds"]);
    const knownIds = this.#writeIds;
    this.#record = record ?? {};
    this.#writeIds = writeIds ?? NO_WRITES;
    const missingIds = findMissing(knownIds, this.#writeIds);
    const overwritten = [...this.#ownChanges]
      .filter(([, { writeId }]) => missingIds.includes(writeId))
      .map(([member, { value }]) => [member, value]);
    if (overwritten.length === 0) return record;
    const restored: AppOnboardingState = { ...record, ...Object.fromEntries(overwritten) };
    try {
      await this.write(restored);
      await darwinEventBusService.emit("onAppOnboardingStateUpdate");
    } catch (error) {
      reportFailure("An overwritten change is only known to this app:", error);
      // The next read tries again.
      this.#writeIds = knownIds;
    }
    return restored;
  }

  async write(next: AppOnboardingState): Promise<void> {
    const writeId = uuidV4();
    const writeIds = [...this.#writeIds, writeId].slice(-MAX_WRITE_IDS);
    await sharedStorageService.set({
      appOnboardingState: next,
      appOnboardingStateWriteIds: writeIds,
    });
    for (const member of Object.keys({ ...this.#record, ...next }) as Member[]) {
      const value = next[member];
      if (isDeepEqual(value, this.#record[member])) continue;
      this.#ownChanges.set(member, { value, writeId });
    }
    this.#record = next;
    this.#writeIds = writeIds;
  }
}

/** The known IDs after the last one that both lists share; none when the lists are too far apart. */
function findMissing(knownIds: string[], writeIds: string[]): string[] {
  const lastShared = knownIds.filter((id) => writeIds.includes(id)).at(-1);
  return lastShared ? knownIds.slice(knownIds.indexOf(lastShared) + 1) : [];
}
