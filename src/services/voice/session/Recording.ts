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
  /** When the recording was stopped, according to `performance.now()`. */
  stoppedAt: number;
  isTooShort: boolean;
  /**
   * False if the end of the recording may be missing in the clips. The full recording must then be
   * uploaded.
   */
  isComplete: boolean;
  /** The error code if the recording was interrupted or couldn't be stopped normally. */
  errorCode?: number;
}

/**
 * How much the duration reported by the recorder may differ from the duration of the audio files.
 */
const DURATION_TOLERANCE_SECONDS = 0.1;

type AddHistoryRowFunction = typeof voiceHistoryService.addHistoryWithStartAudioParams;

/** The recording of a dictation. Stops the recorder and keeps the history row up to date. */
export class Recording {
  #result: Promise<RecordingResult> | null = null;
  readonly #startTime = { wallClock: Date.now(), monotonic: performance.now() };
  /** Saves changes to the history row one after another. */
  readonly #historyQueue = new TaskQueue();

  constructor(
    readonly audioId: string,
    readonly files: AudioRecordingStartResult,
    /**
     * Whether the user is dictating into a password field. If so, no part of the recording may
     * remain on the device.
     */
    public isPassword: boolean,
  ) {}

  /** Stops the recorder. If called again, returns the result of the first call. */
  stop(): Promise<RecordingResult> {
    this.#result ??= this.#stopRecorder();
    return this.#result;
  }

  addHistoryRow(
    ...[startAudio, path, mode, modeParameters]: Parameters<AddHistoryRowFunction>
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
   * Removes the dictation from the stored history. Called when its text field turns into a password
   * field.
   */
  markAsPasswordRecording(): Promise<unknown> {
    this.isPassword = true;
    return this.#historyQueue.run(() => voiceHistoryService.moveHistoryToMemory(this.audioId));
  }

  /**
   * Stops the recorder and updates the history row. If the recording is too short, or if it
   * contains a password and is no longer needed, deletes the row and the audio files instead. The
   * recorder must be stopped first, because it would otherwise write to deleted files.
   */
  saveHistoryRow(change: VoiceHistoryValues = {}): Promise<unknown> {
    return this.#historyQueue.run(async () => {
      const { audio_time: duration, isTooShort } = await this.stop();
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
   * Returns the corrected creation time if the device's clock was wrong. Otherwise, the row would
   * expire too early or never.
   */
  #getCorrectedCreationTime(hasServerResponse: boolean): VoiceHistoryValues {
    const created_at =
      securityService.getTrustedTime(hasServerResponse) -
      (performance.now() - this.#startTime.monotonic);
    // Ignore differences of up to a day. They may only mean that the device was asleep, because
    // `performance.now()` stops during sleep.
    const wasClockWrong = Math.abs(created_at - this.#startTime.wallClock) > TIME_UNITS.DAY;
    // Also correct the time if the clock is wrong now. It may have been changed after the recording
    // started, but before the row was created.
    const isClockWrong = hasServerResponse && !securityService.isClockTrusted();
    return wasClockWrong || isClockWrong ? { created_at } : {};
  }

  /**
   * Saves the history row after the keyboard was hidden during a dictation. The status is "error"
   * if the recording was interrupted, for example by a phone call. Otherwise, and always for
   * passwords, it is "dismissed".
   */
  async saveHistoryRowOnKeyboardHide(): Promise<VoiceHistoryStatus> {
    const wasInterrupted = (await this.stop()).errorCode !== undefined && !this.isPassword;
    const status = wasInterrupted ? "error" : "dismissed";
    await this.saveHistoryRow({ status });
    return status;
  }

  async #stopRecorder(): Promise<RecordingResult> {
    const stoppedAt = performance.now();
    const { success, code, data, cutOffBy } = await microphoneRecorderService.stopRecording();
    const { oggFilePath, wavFilePath } = this.files;
    const errorCode = cutOffBy ?? (success ? undefined : code);
    // After an error, determine the duration from the audio files, because the recorder may not
    // have reported it.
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
    // If a file can't be read, assume that it contains everything since the start. With a duration
    // of 0, the recording would be deleted as too short.
    const secondsSinceStart = (performance.now() - this.#startTime.monotonic) / 1000;
    const durations = [oggFilePath, wavFilePath].map((path) =>
      withRetries(() => readRecordingDuration(path)).catch(() => secondsSinceStart),
    );
    return Math.max(...(await Promise.all(durations)));
  }
}
