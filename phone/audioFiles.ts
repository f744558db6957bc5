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

export interface RecordingForm {
  opus: boolean;
  /** In bits per second. */
  bitRate: number;
  /** In seconds. */
  clipLength: number;
}

/** One recording at a time for each app. */
export interface AudioFilesModuleSpec {
  begin(form: RecordingForm): Promise<RecordingPaths>;
  /** 16-bit samples of one channel. */
  write(samples: Uint8Array): Promise<void>;
  /** Completes every file. */
  finish(): Promise<void>;
  listClips(clipsPath: string): Promise<AudioClipFile[]>;
  /** The whole recording that was begun last. */
  newestFile(): Promise<string | null>;
}
