import { existsSync, readdirSync } from "node:fs";
import { join, relative, resolve } from "node:path";
import type { AudioFilesModuleSpec, RecordingForm } from "../../audioFiles";
import type { DataFolder } from "../DataFolder";
import { OpusEncoder } from "../recording/OpusEncoder";
import { OpusRecording } from "../recording/OpusRecording";
import { listClips, RecordingFolder } from "../recording/RecordingFolder";
import { WavRecording } from "../recording/WavRecording";

/** Writes what one app records. */
export class AudioFilesModule implements AudioFilesModuleSpec {
  #recording: OpusRecording | WavRecording | null = null;

  constructor(private readonly data: DataFolder) {}

  async begin({ opus, bitRate, clipLength }: RecordingForm) {
    // Before the folder: without a library for Opus nothing is left behind.
    const encoder = opus ? new OpusEncoder(bitRate) : null;
    const folder = new RecordingFolder(this.#audioFolder(), opus ? "ogg" : "wav", this.data.disk);
    this.#recording = encoder
      ? new OpusRecording(folder, encoder, clipLength)
      : new WavRecording(folder, clipLength);
    return folder.paths;
  }

  async write(bytes: Uint8Array) {
    // Copied: in a message of the socket samples may begin at an odd place.
    this.#recording?.write(new Int16Array(Uint8Array.from(bytes).buffer));
  }

  async finish() {
    const recording = this.#recording;
    this.#recording = null;
    recording?.finish();
  }

  async listClips(clipsPath: string) {
    const folder = resolve(clipsPath.replace(/^file:\/\//, ""));
    const inside = relative(this.#audioFolder(), folder);
    if (!/^[\w-]+\/clips_(ogg|wav)$/.test(inside)) throw new Error("That is no folder of clips.");
    return listClips(folder);
  }

  async newestFile() {
    const audio = this.#audioFolder();
    if (!existsSync(audio)) return null;
    // Folders are named by their time.
    const files = readdirSync(audio)
      .sort()
      .reverse()
      .flatMap((name) => ["ogg", "wav"].map((form) => join(audio, name, `record_audio.${form}`)));
    return files.find((file) => existsSync(file)) ?? null;
  }

  /** The app is gone in the middle of a recording: it can still be played. */
  disconnect() {
    void this.finish().catch(() => undefined);
  }

  #audioFolder(): string {
    return this.data.in("documents", "audio");
  }
}
