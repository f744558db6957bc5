/**
 * Interface of the native module that writes the simulated phone's recordings to files. It runs in
 * the Node process.
 */
import type {
  AudioClipFile,
  AudioRecordingStartResult,
} from "../src/foundation/native/QVAudioRecorderModule";

export const SAMPLE_RATE = 16_000;

export type RecordingPaths = Pick<
  AudioRecordingStartResult,
  "oggFilePath" | "wavFilePath" | "oggClipsPath" | "wavClipsPath"
>;

export interface RecordingFormat {
  isOpus: boolean;
  /** Bits per second. */
  bitRate: number;
  clipDurationSeconds: number;
}

/** Writes audio files. Each app can have one recording at a time. */
export interface AudioFilesModuleSpec {
  createRecording(format: RecordingFormat): Promise<RecordingPaths>;
  /** `samples` contains 16-bit mono samples. */
  writeSamples(samples: Uint8Array): Promise<void>;
  /** Writes the remaining audio and closes all files of the recording. */
  finishRecording(): Promise<void>;
  listClips(clipsPath: string): Promise<AudioClipFile[]>;
  /** Returns the path of the newest recording of either app, or null if there is none. */
  getNewestRecording(): Promise<string | null>;
}
