import { existsSync, readdirSync } from "node:fs";
import { join, relative, resolve } from "node:path";
import type { AudioFilesModuleSpec, RecordingFormat } from "../../audioFiles";
import type { DataFolder } from "../DataFolder";
import { OpusEncoder } from "../recording/OpusEncoder";
import { OpusRecording } from "../recording/OpusRecording";
import { listClips, RecordingFolder } from "../recording/RecordingFolder";
import { WavRecording } from "../recording/WavRecording";

/** Writes the recordings of one app to files. */
export class AudioFilesModule implements AudioFilesModuleSpec {
  #recording: OpusRecording | WavRecording | null = null;

  constructor(private readonly data: DataFolder) {}

  async createRecording({ isOpus, bitRate, clipDurationSeconds }: RecordingFormat) {
    // Create the encoder before the folder, so that no empty folder is left behind if libopus is
    // missing.
    const encoder = isOpus ? new OpusEncoder(bitRate) : null;
    const folder = new RecordingFolder(
      this.#getAudioFolder(),
      isOpus ? "ogg" : "wav",
      this.data.disk,
    );
    this.#recording = encoder
      ? new OpusRecording(folder, encoder, clipDurationSeconds)
      : new WavRecording(folder, clipDurationSeconds);
    return folder.paths;
  }

  async writeSamples(bytes: Uint8Array) {
    // Copy the bytes, because an `Int16Array` can't start at an odd offset in the WebSocket
    // message.
    this.#recording?.write(new Int16Array(Uint8Array.from(bytes).buffer));
  }

  async finishRecording() {
    const recording = this.#recording;
    this.#recording = null;
    recording?.finish();
  }

  async listClips(clipsPath: string) {
    const folder = resolve(clipsPath.replace(/^file:\/\//, ""));
    const relativePath = relative(this.#getAudioFolder(), folder);
    if (!/^[\w-]+\/clips_(ogg|wav)$/.test(relativePath))
      throw new Error("The path is not a folder of clips.");
    return listClips(folder);
  }

  async getNewestRecording() {
    const audioFolder = this.#getAudioFolder();
    if (!existsSync(audioFolder)) return null;
    // Sort the newest folder first. The names begin with the date and time.
    const files = readdirSync(audioFolder)
      .sort()
      .reverse()
      .flatMap((name) =>
        ["ogg", "wav"].map((format) => join(audioFolder, name, `record_audio.${format}`)),
      );
    return files.find((file) => existsSync(file)) ?? null;
  }

  /**
   * Called when the app ends. Completes the files of an unfinished recording, so that it can still
   * be played.
   */
  disconnect() {
    void this.finishRecording().catch(() => undefined);
  }

  #getAudioFolder(): string {
    return this.data.getPath("documents", "audio");
  }
}
