import { EventEmitter } from "../../foundation/EventEmitter";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";

export type MicrophoneRecorderStateChange = {
  [Field in "status" | "isInterrupted"]?: MicrophoneRecorderStateRecord[Field] | null;
};

/** Whether this app's microphone is open; tells every change before the call returns. */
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

  /** A field without a value keeps the old one. */
  setState({ status, isInterrupted }: MicrophoneRecorderStateChange): void {
    this.#record = {
      timestamp: Date.now(),
      status: status ?? this.#record.status,
      isInterrupted: isInterrupted ?? this.#record.isInterrupted,
    };
    this.emit("onStateChange", this.state);
  }

  /** Closed and not interrupted, but for what the change says. */
  resetState(change: MicrophoneRecorderStateChange = {}): void {
    this.setState({ status: MicrophoneRecorderStatusEnum.IDLE, isInterrupted: false, ...change });
  }
}
