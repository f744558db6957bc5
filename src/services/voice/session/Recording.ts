import { TIME_UNITS } from "../../../foundation/configConstants";
import type { AudioRecordingStartResult } from "../../../foundation/native/QVAudioRecorderModule";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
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
  /** When it was ended, by `performance.now()`. */
  stoppedAt: number;
  isTooShort: boolean;
  /** Otherwise its last words are in no clip, and not all of them in the whole recording. */
  isComplete: boolean;
  /** The code of what has ended or disturbed it, when that was not the user. */
  errorCode?: number;
}

/** In seconds: so much may two ways to measure a recording differ. */
const DURATION_TOLERANCE_SECONDS = 0.1;

type AddHistoryRow = typeof voiceHistoryService.addHistoryWithStartAudioParams;

/** One recording: its end at the phone's recorder, and its row in the history. */
export class Recording {
  #result: Promise<RecordingResult> | null = null;
  readonly #startTime = { wallClock: Date.now(), monotonic: performance.now() };
  /** Changes take effect in the order in which they were made. */
  readonly #historyQueue = new TaskQueue();

  constructor(
    readonly audioId: string,
    readonly files: AudioRecordingStartResult,
    /** What is said into a password field leaves nothing behind. */
    public isPassword: boolean,
  ) {}

  /** Ends it, once: whoever asks later gets the same answer. */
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

  /** Its field has become a password field. */
  markAsPassword(): Promise<unknown> {
    this.isPassword = true;
    return this.#historyQueue.run(() => voiceHistoryService.moveToMemory(this.audioId));
  }

  /** Ends it too: nobody writes sound any more where a row goes with its files. */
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

  /** By a wrong date it would soon be too old to be kept, or stand in the history for ever. */
  #getCorrectedCreationTime(hasServerResponse: boolean): VoiceHistoryValues {
    const created_at =
      securityService.getTrustedTime(hasServerResponse) -
      (performance.now() - this.#startTime.monotonic);
    // Anything less may be a phone that has slept.
    const wasClockWrong = Math.abs(created_at - this.#startTime.wallClock) > TIME_UNITS.DAY;
    // The row may have been made after the clock was set.
    const isClockWrong = hasServerResponse && !securityService.isClockTrusted();
    return wasClockWrong || isClockWrong ? { created_at } : {};
  }

  /** Its keyboard has gone. What a call has cut off was not given up: it waits to be sent again. */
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
    // After trouble only the disk can tell what there is to be sent.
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
    // A file that can't be read now may contain everything since the start: it must not seem short.
    const secondsSinceStart = (performance.now() - this.#startTime.monotonic) / 1000;
    const durations = [oggFilePath, wavFilePath].map((path) =>
      readRecordingDuration(path).catch(() => secondsSinceStart),
    );
    return Math.max(...(await Promise.all(durations)));
  }
}
