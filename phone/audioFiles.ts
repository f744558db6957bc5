/** What crosses between the phone's recorder and its process, which writes the files. */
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

/** One recording at a time for each app. */
export interface AudioFilesModuleSpec {
  createRecording(format: RecordingFormat): Promise<RecordingPaths>;
  /** 16-bit samples of one channel. */
  writeSamples(samples: Uint8Array): Promise<void>;
  /** Completes every file. */
  finishRecording(): Promise<void>;
  listClips(clipsPath: string): Promise<AudioClipFile[]>;
  /** The whole recording that was begun last. */
  getNewestRecording(): Promise<string | null>;
}
