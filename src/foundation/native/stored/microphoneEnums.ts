export enum MicrophoneRecorderStatusEnum {
  IDLE = "idle",
  STARTING = "starting",
  /** The microphone is open, and nothing is recorded. */
  ACTIVE = "active",
  RECORDING = "recording",
}

export enum PIPControlStatusEnum {
  IDLE = "idle",
  READY = "ready",
  ACTIVE = "active",
}
