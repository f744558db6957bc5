import { reportFailure } from "../../foundation/errorReporting";
import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import type { AudioClipFile } from "../../foundation/native/QVAudioRecorderModule";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { microphoneRecorderService } from "../audio/microphoneRecorderService";
import { isMorvexUser } from "../auth/userInfo";
import { debugFileService } from "../debugLog/debugFileService";
import type { TalvoranWebSocketService } from "./socket/TalvoranWebSocketService";

const POLL_INTERVAL_MS = 1000;
/** Clips up to this size count as unfinished. They are skipped and read again at the next poll. */
const MIN_CLIP_BYTES = 500;

/**
 * Sends a recording's clips over the WebSocket as soon as they are complete. Each clip is sent at
 * most once.
 */
export class VoiceRecorderChunkHandler {
  #audioClipsPath = "";
  #audioSentFiles: string[] = [];
  #audioChunkTimer: ReturnType<typeof setInterval> | null = null;
  #pendingSend: Promise<boolean> | null = null;

  constructor(
    private readonly voiceRecorder: { state: { audioId: string } },
    private readonly webSocketService: TalvoranWebSocketService,
  ) {}

  get state(): { audioClipsPath: string; audioSentFiles: readonly string[] } {
    return { audioClipsPath: this.#audioClipsPath, audioSentFiles: this.#audioSentFiles };
  }

  startHandle(audioClipsPath: string): void {
    this.stopHandle();
    this.#audioClipsPath = audioClipsPath;
    this.#audioSentFiles = [];
    this.#audioChunkTimer = setInterval(() => {
      if (!this.#pendingSend) fireAndForget(this.sendAudioChunks());
    }, POLL_INTERVAL_MS);
  }

  stopHandle(): void {
    if (this.#audioChunkTimer) clearInterval(this.#audioChunkTimer);
    this.#audioChunkTimer = null;
  }

  /**
   * Sends all new clips. Waits first if another call is still sending. Returns false if the clips
   * can't be read.
   */
  async sendAudioChunks(): Promise<boolean> {
    while (this.#pendingSend) await this.#pendingSend;
    this.#pendingSend = this.#sendNewClips().finally(() => {
      this.#pendingSend = null;
    });
    return this.#pendingSend;
  }

  /** Deletes a recording's clips. Staff accounts keep them. */
  async clearAudioChunks(path: string): Promise<void> {
    if (!(await isMorvexUser())) await microphoneRecorderService.clearAudioClipFiles(path);
  }

  async #sendNewClips(): Promise<boolean> {
    const { audioId } = this.voiceRecorder.state;
    const path = this.#audioClipsPath;
    if (!audioId || !path) return true;
    const isSameRecording = () =>
      this.voiceRecorder.state.audioId === audioId && this.#audioClipsPath === path;
    try {
      const { success, data } = await microphoneRecorderService.getAudioClipFiles(path);
      if (!isSameRecording()) return true;
      if (!success) return false;
      for (const clip of data) {
        if (this.#audioSentFiles.includes(clip.filePath)) continue;
        const bytes = await FileSystemModule.read(clip.filePath);
        if (!isSameRecording()) return true;
        if (bytes.byteLength <= MIN_CLIP_BYTES) {
          this.#log("Audio handle clip files blob to small", {
            ...clip,
            blobSize: bytes.byteLength,
          });
          continue;
        }
        this.#audioSentFiles.push(clip.filePath);
        this.#sendClip(audioId, clip, bytes);
        fireAndForget(this.#deleteSentClip(clip.filePath));
      }
      return true;
    } catch (error) {
      reportFailure("Audio handle clip files error", error);
      this.#log("Audio handle clip files error", error instanceof Error ? error.message : error);
      return false;
    }
  }

  /**
   * Deletes a clip after sending it. Staff accounts keep their clips. Errors are ignored, because
   * the whole folder may already have been deleted.
   */
  async #deleteSentClip(path: string): Promise<void> {
    if (!(await isMorvexUser())) await FileSystemModule.remove(path).catch(() => {});
  }

  #sendClip(audioId: string, { fileIndex, durationMs }: AudioClipFile, bytes: Uint8Array): void {
    this.webSocketService.sendAudioChunk(audioId, bytes, {
      index: fileIndex,
      duration: durationMs / 1000,
    });
  }

  #log(type: string, content: unknown): void {
    fireAndForget(debugFileService.saveLog({ type, content }));
  }
}
