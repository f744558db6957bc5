import { create } from "zustand";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { SharedRecord } from "../../foundation/state/SharedRecord";

const INITIAL_STATE: MicrophoneRecorderStateRecord = {
  timestamp: 0,
  status: MicrophoneRecorderStatusEnum.IDLE,
  isInterrupted: false,
};

/**
 * The state of the microphone for the user interface. The main app also receives the state of the
 * keyboard's microphone.
 */
export const useMicrophoneRecorderState = create<MicrophoneRecorderStateRecord>()(
  () => INITIAL_STATE,
);

const record = new SharedRecord(useMicrophoneRecorderState, {
  key: "microphoneRecorderState",
  event: "onMicrophoneRecorderStateUpdate",
  toState: (stored) => stored ?? INITIAL_STATE,
});

export const microphoneRecorderStateActions = {
  syncMicrophoneRecorderState: record.sync,
  updateMicrophoneRecorderState: record.update,
  replaceMicrophoneRecorderState: record.replace,
  resetMicrophoneRecorderState: (fields: Partial<MicrophoneRecorderStateRecord> = {}) =>
    record.replace({ ...INITIAL_STATE, timestamp: Date.now(), ...fields }),
};
