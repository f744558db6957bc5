import { create } from "zustand";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { SharedRecord } from "../../foundation/state/SharedRecord";

const INITIAL: MicrophoneRecorderStateRecord = {
  timestamp: 0,
  status: MicrophoneRecorderStatusEnum.IDLE,
  isInterrupted: false,
};

/** The microphone as the screens see it: in the main app also the keyboard's. */
export const useMicrophoneRecorderState = create<MicrophoneRecorderStateRecord>()(() => INITIAL);

const record = new SharedRecord(useMicrophoneRecorderState, {
  key: "microphoneRecorderState",
  event: "onMicrophoneRecorderStateUpdate",
  read: (stored) => stored ?? INITIAL,
});

export const microphoneRecorderStateActions = {
  syncMicrophoneRecorderState: record.sync,
  updateMicrophoneRecorderState: record.update,
  replaceMicrophoneRecorderState: record.replace,
  resetMicrophoneRecorderState: (fields: Partial<MicrophoneRecorderStateRecord> = {}) =>
    record.replace({ ...INITIAL, timestamp: Date.now(), ...fields }),
};
