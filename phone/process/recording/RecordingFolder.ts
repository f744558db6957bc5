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
import type { Disk } from "../Disk";

let made = 0;

/** The files of one recording: the whole of it, and a clip for every few seconds. */
export class RecordingFolder {
  readonly paths: RecordingPaths;
  readonly #path: string;
  readonly #clips: string;
  readonly #whole: number;
  #size = 0;
  #clipCount = 0;

  constructor(
    audioFolder: string,
    private readonly form: "ogg" | "wav",
    private readonly disk: Disk,
  ) {
    const time = new Date().toISOString().replace(/\D/g, "");
    this.#path = join(audioFolder, `${time}-${++made}`);
    this.paths = {
      oggFilePath: join(this.#path, "record_audio.ogg"),
      wavFilePath: join(this.#path, "record_audio.wav"),
      oggClipsPath: join(this.#path, "clips_ogg"),
      wavClipsPath: join(this.#path, "clips_wav"),
    };
    this.#clips = this.paths[`${form}ClipsPath`];
    disk.take(0);
    // Deleting the history removes the audio folder too.
    mkdirSync(this.#clips, { recursive: true });
    this.#whole = openSync(this.paths[`${form}FilePath`], "wx", 0o600);
  }

  /** Adds to the whole recording. */
  append(bytes: Uint8Array): void {
    this.disk.take(bytes.length);
    writeSync(this.#whole, bytes, 0, bytes.length, this.#size);
    this.#size += bytes.length;
  }

  /** Replaces the beginning of the whole recording. */
  rewrite(start: Uint8Array): void {
    writeSync(this.#whole, start, 0, start.length, 0);
  }

  /** A clip is read as soon as it is listed, so it appears complete. */
  addClip(bytes: Uint8Array, durationMs: number): void {
    this.disk.take(bytes.length);
    const aside = join(this.#path, "clip.part");
    writeFileSync(aside, bytes, { mode: 0o600 });
    renameSync(
      aside,
      join(this.#clips, `${++this.#clipCount}-${Math.round(durationMs)}ms.${this.form}`),
    );
  }

  close(): void {
    closeSync(this.#whole);
  }
}

export function listClips(folder: string): AudioClipFile[] {
  return readdirSync(folder).flatMap((name) => {
    const [, index, duration] = /^(\d+)-(\d+)ms/.exec(name) ?? [];
    if (!index || !duration) return [];
    return { filePath: join(folder, name), fileIndex: +index, durationMs: +duration };
  });
}
