import { darwinEventBusService } from "../darwinEventBusService";
import { reportFailure } from "../errorReporting";
import { isDeepEqual } from "../isDeepEqual";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import { sharedStorageService } from "../storage/sharedStorageService";
import { uuidV4 } from "../uuid";
import type { RecordStorage } from "./SharedRecord";

/** An app writes the record at most this long after it has read it. */
const MAX_WRITE_DELAY_MS = 10_000;
/** More than the apps make in that time. */
const MAX_WRITE_IDS = 20;

type Member = keyof AppOnboardingState;

interface OwnChange {
  value: AppOnboardingState[Member];
  writeId: string;
  time: number;
}

/**
 * Both apps change this record. Each write replaces the whole of it, and the storage module has
 * no transactions: an app may overwrite what the other one has changed since it read the record.
 * So the IDs of the writes that a record is based on are stored with it. An app that misses
 * the ID of its own write there makes its change again.
 */
export class AppOnboardingStorage implements RecordStorage<AppOnboardingState> {
  #record: AppOnboardingState = {};
  #writeIds: string[] = [];
  readonly #ownChanges = new Map<Member, OwnChange>();

  async read(): Promise<AppOnboardingState | null> {
    const { appOnboardingState: record, appOnboardingStateWriteIds: writeIds } =
      await sharedStorageService.get(["appOnboardingState", "appOnboardingStateWriteIds"]);
    this.#record = record ?? {};
    this.#writeIds = writeIds ?? [];
    const overwritten = [...this.#ownChanges].filter(([, change]) => this.#isOverwritten(change));
    if (overwritten.length === 0) return record;
    const restored = { ...record };
    for (const [member, { value }] of overwritten) Object.assign(restored, { [member]: value });
    try {
      await this.write(restored);
      await darwinEventBusService.emit("onAppOnboardingStateUpdate");
    } catch (error) {
      reportFailure("An overwritten change is only known to this app:", error);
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
    const members = Object.keys({ ...this.#record, ...next }) as Member[];
    for (const member of members) {
      const value = next[member];
      if (isDeepEqual(value, this.#record[member])) continue;
      this.#ownChanges.set(member, { value, writeId, time: performance.now() });
    }
    this.#record = next;
    this.#writeIds = writeIds;
  }

  #isOverwritten({ writeId, time }: OwnChange): boolean {
    return performance.now() - time < MAX_WRITE_DELAY_MS && !this.#writeIds.includes(writeId);
  }
}
