import { TIME_UNITS } from "../../../foundation/configConstants";
import type { AudioRecordingStartResult } from "../../../foundation/native/QVAudioRecorderModule";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
import { securityService } from "../../api/securityService";
import { recordingLength, SHORTEST_RECORDING } from "../../audio/files/recordingLength";
import {
  type FinishedRecording,
  microphoneRecorderService,
} from "../../audio/microphoneRecorderService";
import type { VoiceHistoryStatus, VoiceHistoryValues } from "../../history/VoiceHistoryModel";
import { voiceHistoryService } from "../../history/voiceHistoryService";

export interface RecordingEnd extends FinishedRecording {
  /** When it was ended, by `performance.now()`. */
  stoppedAt: number;
  isTooShort: boolean;
  /** Otherwise its last words are in no clip, and not all of them in the whole recording. */
  isComplete: boolean;
  /** The code of what has ended or disturbed it, when that was not the user. */
  errorCode?: number;
}

/** In seconds: so much may two ways to measure a recording differ. */
const TOLERANCE = 0.1;

type AddRow = typeof voiceHistoryService.addHistoryWithStartAudioParams;

/** One recording: its end at the phone's recorder, and its row in the history. */
export class Recording {
  #end: Promise<RecordingEnd> | null = null;
  readonly #begun = { time: Date.now(), at: performance.now() };
  /** Changes take effect in the order in which they were made. */
  readonly #row = new TaskQueue();

  constructor(
    readonly audioId: string,
    readonly files: AudioRecordingStartResult,
    /** What is said into a password field leaves nothing behind. */
    public isSecret: boolean,
  ) {}

  /** Ends it, once: whoever asks later gets the same answer. */
  end(): Promise<RecordingEnd> {
    this.#end ??= this.#endAtRecorder();
    return this.#end;
  }

  addRow(...[startAudio, path, mode, meta]: Parameters<AddRow>): Promise<unknown> {
    const add = () =>
      voiceHistoryService.addHistoryWithStartAudioParams(
        startAudio,
        path,
        mode,
        meta,
        this.isSecret,
      );
    return this.#row.run(add);
  }

  /** Its field has become a password field. */
  protect(): Promise<unknown> {
    this.isSecret = true;
    return this.#row.run(() => voiceHistoryService.moveToMemory(this.audioId));
  }

  /** Ends it too: nobody writes sound any more where a row goes with its files. */
  writeRow(change: VoiceHistoryValues = {}): Promise<unknown> {
    return this.#row.run(async () => {
      const { audio_time: duration, isTooShort } = await this.end();
      const isOver = change.status === "transcript" || change.status === "dismissed";
      if (isTooShort || (isOver && this.isSecret))
        return voiceHistoryService.deleteHistoryByAudioId(this.audioId);
      const whole = { duration, ...this.#timeAnew(change.status === "transcript"), ...change };
      return voiceHistoryService.updateHistoryByAudioId(this.audioId, whole);
    });
  }

  /** By a wrong date it would soon be too old to be kept, or stand in the history for ever. */
  #timeAnew(isAnswered: boolean): VoiceHistoryValues {
    const created_at = securityService.getTime(isAnswered) - (performance.now() - this.#begun.at);
    // Anything less may be a phone that has slept.
    const wasWrong = Math.abs(created_at - this.#begun.time) > TIME_UNITS.DAY;
    // The row may have been made after the clock was set.
    const isWrong = isAnswered && !securityService.isClockTrusted();
    return wasWrong || isWrong ? { created_at } : {};
  }

  /** Its keyboard has gone. What a call has cut off was not given up: it waits to be sent again. */
  async saveAbandoned(): Promise<VoiceHistoryStatus> {
    const isCutOff = (await this.end()).errorCode !== undefined && !this.isSecret;
    const status = isCutOff ? "error" : "dismissed";
    await this.writeRow({ status });
    return status;
  }

  async #endAtRecorder(): Promise<RecordingEnd> {
    const stoppedAt = performance.now();
    const { success, code, data, cutOffBy } = await microphoneRecorderService.stopRecording();
    const { oggFilePath, wavFilePath } = this.files;
    const errorCode = cutOffBy ?? (success ? undefined : code);
    // After trouble only the disk can tell what there is to be sent.
    const length = errorCode === undefined ? data.audio_time : await this.#lengthOnDisk();
    return {
      timestamp: Date.now(),
      oggFilePath,
      wavFilePath,
      ...data,
      audio_time: length,
      stoppedAt,
      isTooShort: length <= SHORTEST_RECORDING,
      isComplete: data.audio_time > 0 && length > data.audio_time - TOLERANCE,
      errorCode,
    };
  }

  async #lengthOnDisk(): Promise<number> {
    const { oggFilePath, wavFilePath } = this.files;
    // A file that can't be read now may contain everything since the start: it must not seem short.
    const secondsSinceStart = (performance.now() - this.#begun.at) / 1000;
    const lengths = [oggFilePath, wavFilePath].map((path) =>
      recordingLength(path).catch(() => secondsSinceStart),
    );
    return Math.max(...(await Promise.all(lengths)));
  }
}
