import {
  closeSync,
  mkdirSync,
  openSync,
  readdirSync,
  renameSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { join } from "node:path";
import type { AudioClipFile } from "../../../src/foundation/native/QVAudioRecorderModule";
import type { RecordingPaths } from "../../audioFiles";
import type { DiskQuota } from "../DiskQuota";

let folderCount = 0;

/** The files of one recording: the whole audio, and clips of a few seconds. */
export class RecordingFolder {
  readonly paths: RecordingPaths;
  readonly #path: string;
  readonly #clipsPath: string;
  readonly #recordingFile: number;
  #writtenBytes = 0;
  #clipCount = 0;

  constructor(
    audioFolder: string,
    private readonly format: "ogg" | "wav",
    private readonly disk: DiskQuota,
  ) {
    const time = new Date().toISOString().replace(/\D/g, "");
    this.#path = join(audioFolder, `${time}-${++folderCount}`);
    this.paths = {
      oggFilePath: join(this.#path, "record_audio.ogg"),
      wavFilePath: join(this.#path, "record_audio.wav"),
      oggClipsPath: join(this.#path, "clips_ogg"),
      wavClipsPath: join(this.#path, "clips_wav"),
    };
    this.#clipsPath = this.paths[`${format}ClipsPath`];
    disk.reserveSpace(0);
    // `recursive` also creates the audio folder, because the apps delete it together with the
    // history.
    mkdirSync(this.#clipsPath, { recursive: true });
    this.#recordingFile = openSync(this.paths[`${format}FilePath`], "wx", 0o600);
  }

  /** Appends to the file that contains the whole recording. */
  appendToRecording(bytes: Uint8Array): void {
    this.disk.reserveSpace(bytes.length);
    writeSync(this.#recordingFile, bytes, 0, bytes.length, this.#writtenBytes);
    this.#writtenBytes += bytes.length;
  }

  /** Overwrites the beginning of the file that contains the whole recording. */
  overwriteRecordingStart(start: Uint8Array): void {
    writeSync(this.#recordingFile, start, 0, start.length, 0);
  }

  /**
   * Adds a clip. Writes it to another folder first and then moves it, because the apps read a clip
   * as soon as it is listed.
   */
  addClip(bytes: Uint8Array, durationMs: number): void {
    this.disk.reserveSpace(bytes.length);
    const temporaryFile = join(this.#path, "clip.part");
    writeFileSync(temporaryFile, bytes, { mode: 0o600 });
    renameSync(
      temporaryFile,
      join(this.#clipsPath, `${++this.#clipCount}-${Math.round(durationMs)}ms.${this.format}`),
    );
  }

  close(): void {
    closeSync(this.#recordingFile);
  }
}

export function listClips(folder: string): AudioClipFile[] {
  return readdirSync(folder).flatMap((name) => {
    const [, index, duration] = /^(\d+)-(\d+)ms/.exec(name) ?? [];
    if (!index || !duration) return [];
    return { filePath: join(folder, name), fileIndex: +index, durationMs: +duration };
  });
}
