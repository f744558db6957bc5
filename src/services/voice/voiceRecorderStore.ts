import { create } from "zustand";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { SharedRecord } from "../../foundation/state/SharedRecord";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

const { IDLE, STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;
const INITIAL: VoiceRecorderStateRecord = { timestamp: 0, status: IDLE };

/** The dictation as the screens of both apps see it. */
export const useVoiceRecorderState = create<VoiceRecorderStateRecord>()((_set, get, store) => {
  const take = store.setState;
  store.setState = (change, replace) => {
    const current = get();
    const changed = typeof change === "function" ? change(current) : change;
    const next = replace ? (changed as VoiceRecorderStateRecord) : { ...current, ...changed };
    take(asShown(next, current), true);
  };
  return INITIAL;
});

/** Whoever has pressed the button sees a recording at once, and none after its end. */
function asShown(
  next: VoiceRecorderStateRecord,
  current: VoiceRecorderStateRecord,
): VoiceRecorderStateRecord {
  if (next.status !== STARTING && next.status !== RECORDING) return next;
  // The session has not heard yet that the user has given it up.
  const { userStartTime = Number.POSITIVE_INFINITY } = next;
  if (current.status === IDLE && userStartTime < current.timestamp) return current;
  // Without an id both are of the start that has none yet.
  const isSame = (next.audioId || "") === (current.audioId || "");
  const isOver = current.status === PROCESSING && isSame;
  return { ...next, status: isOver ? PROCESSING : RECORDING };
}

const record = new SharedRecord(useVoiceRecorderState, {
  key: "voiceRecorderState",
  event: "onVoiceRecorderStateUpdate",
  read(stored) {
    if (!stored) return INITIAL;
    // Every write is heard by its writer too, which by then may be further on.
    const own = useVoiceRecorderState.getState();
    return stored.timestamp > own.timestamp ? stored : own;
  },
});

/** As the app that dictates last told it. */
export const readVoiceRecorderState = () => sharedStorageService.getItem("voiceRecorderState");

/** Changes what is stored, and nothing on this app's own screens. */
async function storeVoiceRecorderState(change: Partial<VoiceRecorderStateRecord>): Promise<void> {
  const stored = await readVoiceRecorderState();
  const timestamp = Date.now();
  await sharedStorageService.setItem("voiceRecorderState", {
    ...(stored ?? INITIAL),
    ...change,
    timestamp,
  });
}

export const voiceRecorderStateActions = {
  storeVoiceRecorderState,
  syncVoiceRecorderState: record.sync,
  updateVoiceRecorderState: record.update,
  replaceVoiceRecorderState: record.replace,
  resetVoiceRecorderState: (fields: Partial<VoiceRecorderStateRecord> = {}) =>
    record.replace({ ...INITIAL, timestamp: Date.now(), ...fields }),
};
