import type { AudioRecorderOptions } from "../../src/foundation/native/QVAudioRecorderModule";

export const RECORDER_OPTIONS: AudioRecorderOptions = {
  builtInMic: true,
  sampleSize: 16,
  sampleRate: 16_000,
  bitRate: 16_000,
  opusCompression: true,
  chunkDuration: 3,
};
