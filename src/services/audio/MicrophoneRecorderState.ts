import { EventEmitter } from "../../foundation/EventEmitter";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";

export type MicrophoneRecorderStateChange = {
  [Field in "status" | "isInterrupted"]?: MicrophoneRecorderStateRecord[Field] | null;
};

/** Stores the state of this app's microphone. `setState` notifies the listeners synchronously. */
export class MicrophoneRecorderState extends EventEmitter<{
  onStateChange: [state: MicrophoneRecorderStateRecord];
}> {
  #record: MicrophoneRecorderStateRecord = {
    timestamp: Date.now(),
    status: MicrophoneRecorderStatusEnum.IDLE,
    isInterrupted: false,
  };

  get state(): MicrophoneRecorderStateRecord {
    return { ...this.#record };
  }

  /** Changes the given fields. Fields that are null or undefined keep their current value. */
  setState({ status, isInterrupted }: MicrophoneRecorderStateChange): void {
    this.#record = {
      timestamp: Date.now(),
      status: status ?? this.#record.status,
      isInterrupted: isInterrupted ?? this.#record.isInterrupted,
    };
    this.emit("onStateChange", this.state);
  }

  /** Resets the state to idle and not interrupted, then applies `change`. */
  resetState(change: MicrophoneRecorderStateChange = {}): void {
    this.setState({ status: MicrophoneRecorderStatusEnum.IDLE, isInterrupted: false, ...change });
  }
}
