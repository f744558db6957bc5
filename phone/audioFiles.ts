/**
 * Types of the recordings that the simulated phone's recorder sends to the Node process, which
 * writes the files.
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
  /** In bits per second. */
  bitRate: number;
  /** In seconds. */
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
  /** Returns the path of the newest recording, whichever app made it; null if there is none. */
  getNewestRecording(): Promise<string | null>;
}
