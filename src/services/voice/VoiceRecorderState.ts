import { EventEmitter } from "../../foundation/EventEmitter";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";

export interface AudioDeviceInfo {
  device_id: string;
  device_name: string;
  device_type: string;
}

const CLEARED: Omit<VoiceRecorderStateRecord, "timestamp" | "status"> = {
  policy: undefined,
  errorType: undefined,
  errorDetails: undefined,
  audioId: undefined,
  audioRipplesData: undefined,
  refinedText: undefined,
  startRecordingTime: undefined,
  stopRecordingTime: undefined,
  userStartTime: undefined,
  userOverTime: undefined,
  recordingDeadlineTime: undefined,
  shouldShowWarning: undefined,
  jumpAppTime: undefined,
  sessionMode: undefined,
  processMode: undefined,
  inputDevice: undefined,
  outputDevice: undefined,
};

/** The state of this app's one dictation; tells every change before the call returns. */
export class VoiceRecorderState extends EventEmitter<{
  onStateChange: [state: VoiceRecorderStateRecord];
}> {
  #record: VoiceRecorderStateRecord = {
    timestamp: Date.now(),
    status: VoiceRecorderStatusEnum.IDLE,
    ...CLEARED,
  };

  get state(): VoiceRecorderStateRecord {
    return { ...this.#record };
  }

  /** A field named without a value is cleared, one that is not named stays. */
  setState(change: Partial<VoiceRecorderStateRecord>): void {
    this.#record = {
      ...this.#record,
      ...change,
      timestamp: Date.now(),
      status: change.status || this.#record.status,
    };
    this.emit("onStateChange", this.state);
  }

  /** Forgets everything but what the change names. */
  resetState(change: Partial<VoiceRecorderStateRecord> = {}): void {
    this.setState({
      ...CLEARED,
      status: VoiceRecorderStatusEnum.IDLE,
      audioId: "",
      refinedText: "",
      ...change,
    });
  }
}
