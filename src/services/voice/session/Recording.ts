import { TIME_UNITS } from "../../../foundation/configConstants";
import type { AudioRecordingStartResult } from "../../../foundation/native/QVAudioRecorderModule";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { securityService } from "../../api/securityService";
import {
  MIN_RECORDING_SECONDS,
  readRecordingDuration,
} from "../../audio/files/readRecordingDuration";
import {
  type FinishedRecording,
  microphoneRecorderService,
} from "../../audio/microphoneRecorderService";
import type { VoiceHistoryStatus, VoiceHistoryValues } from "../../history/VoiceHistoryModel";
import { voiceHistoryService } from "../../history/voiceHistoryService";

export interface RecordingResult extends FinishedRecording {
  /** When the recording was stopped, as a value of `performance.now()`. */
  stoppedAt: number;
  isTooShort: boolean;
  /** False if the end may be missing in the clips. Then the full recording must be uploaded. */
  isComplete: boolean;
  /** The error code if the recording was interrupted or couldn't be stopped normally. */
  errorCode?: number;
}

/**
 * The maximum difference between the duration that the recorder reports and the one in the files.
 */
const DURATION_TOLERANCE_SECONDS = 0.1;

type AddHistoryRow = typeof voiceHistoryService.addHistoryWithStartAudioParams;

/** Stops the recording of a dictation, and keeps its history row up to date. */
export class Recording {
  #result: Promise<RecordingResult> | null = null;
  readonly #startTime = { wallClock: Date.now(), monotonic: performance.now() };
  /** Applies the changes of the history row in order. */
  readonly #historyQueue = new TaskQueue();

  constructor(
    readonly audioId: string,
    readonly files: AudioRecordingStartResult,
    /**
     * Whether the user dictates into a password field. Then nothing of the recording may remain on
     * the device.
     */
    public isPassword: boolean,
  ) {}

  /** Stops the recorder. All further calls return the result of the first one. */
  end(): Promise<RecordingResult> {
    this.#result ??= this.#stopRecorder();
    return this.#result;
  }

  addHistoryRow(
    ...[startAudio, path, mode, modeParameters]: Parameters<AddHistoryRow>
  ): Promise<unknown> {
    const addRow = () =>
      voiceHistoryService.addHistoryWithStartAudioParams(
        startAudio,
        path,
        mode,
        modeParameters,
        this.isPassword,
      );
    return this.#historyQueue.run(addRow);
  }

  /**
   * Removes the recording from the stored history, because its field has become a password field.
   */
  markAsPassword(): Promise<unknown> {
    this.isPassword = true;
    return this.#historyQueue.run(() => voiceHistoryService.moveToMemory(this.audioId));
  }

  /**
   * Updates the history row, or deletes it with its files if the recording is too short or contains
   * a password that isn't needed any more. First stops the recorder, which would otherwise write
   * into deleted files.
   */
  saveHistoryRow(change: VoiceHistoryValues = {}): Promise<unknown> {
    return this.#historyQueue.run(async () => {
      const { audio_time: duration, isTooShort } = await this.end();
      const isFinished = change.status === "transcript" || change.status === "dismissed";
      if (isTooShort || (isFinished && this.isPassword))
        return voiceHistoryService.deleteHistoryByAudioId(this.audioId);
      const historyValues = {
        duration,
        ...this.#getCorrectedCreationTime(change.status === "transcript"),
        ...change,
      };
      return voiceHistoryService.updateHistoryByAudioId(this.audioId, historyValues);
    });
  }

  /**
   * Returns the correct creation time if the device's clock was wrong. With a wrong date, the row
   * would expire too early or never.
   */
  #getCorrectedCreationTime(hasServerResponse: boolean): VoiceHistoryValues {
    const created_at =
      securityService.getTrustedTime(hasServerResponse) -
      (performance.now() - this.#startTime.monotonic);
    // A smaller difference can have another cause: `performance.now()` stops while the device
    // sleeps.
    const wasClockWrong = Math.abs(created_at - this.#startTime.wallClock) > TIME_UNITS.DAY;
    // The clock may have been changed after the start, but before the row was created.
    const isClockWrong = hasServerResponse && !securityService.isClockTrusted();
    return wasClockWrong || isClockWrong ? { created_at } : {};
  }

  /**
   * Saves the history row after the keyboard was hidden. If the recording was interrupted, for
   * example by a phone call, it counts as failed and not as cancelled by the user.
   */
  async saveAbandoned(): Promise<VoiceHistoryStatus> {
    const wasInterrupted = (await this.end()).errorCode !== undefined && !this.isPassword;
    const status = wasInterrupted ? "error" : "dismissed";
    await this.saveHistoryRow({ status });
    return status;
  }

  async #stopRecorder(): Promise<RecordingResult> {
    const stoppedAt = performance.now();
    const { success, code, data, cutOffBy } = await microphoneRecorderService.stopRecording();
    const { oggFilePath, wavFilePath } = this.files;
    const errorCode = cutOffBy ?? (success ? undefined : code);
    // After an error, only the files show how much was recorded.
    const durationSeconds =
      errorCode === undefined ? data.audio_time : await this.#readDurationFromFiles();
    return {
      timestamp: Date.now(),
      oggFilePath,
      wavFilePath,
      ...data,
      audio_time: durationSeconds,
      stoppedAt,
      isTooShort: durationSeconds <= MIN_RECORDING_SECONDS,
      isComplete:
        data.audio_time > 0 && durationSeconds > data.audio_time - DURATION_TOLERANCE_SECONDS,
      errorCode,
    };
  }

  async #readDurationFromFiles(): Promise<number> {
    const { oggFilePath, wavFilePath } = this.files;
    // A file that stays unreadable may contain everything since the start. With a duration of 0, it
    // would be deleted as too short.
    const secondsSinceStart = (performance.now() - this.#startTime.monotonic) / 1000;
    const durations = [oggFilePath, wavFilePath].map((path) =>
      withRetries(() => readRecordingDuration(path)).catch(() => secondsSinceStart),
    );
    return Math.max(...(await Promise.all(durations)));
  }
}
