export enum MicrophoneRecorderStatusEnum {
  IDLE = "idle",
  STARTING = "starting",
  /** The microphone is open, but isn't recording. */
  ACTIVE = "active",
  RECORDING = "recording",
}

export enum PIPControlStatusEnum {
  IDLE = "idle",
  READY = "ready",
  ACTIVE = "active",
}
