import { create } from "zustand";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { SharedRecord } from "../../foundation/state/SharedRecord";

const INITIAL_STATE: MicrophoneRecorderStateRecord = {
  timestamp: 0,
  status: MicrophoneRecorderStatusEnum.IDLE,
  isInterrupted: false,
};

/** The microphone's state for the UI, shared between the keyboard and the main app. */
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
