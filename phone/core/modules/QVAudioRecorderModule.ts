import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type {
  AudioRecorderEvents,
  AudioRecorderOptions,
  AudioRecordingStopResult,
  QVAudioRecorderModuleSpec,
} from "../../../src/foundation/native/QVAudioRecorderModule";
import { type AudioFilesModuleSpec, type RecordingPaths, SAMPLE_RATE } from "../../audioFiles";
import type { Emit, PhoneSettings } from "../../contract";
import { levelsOf, SilenceWatch } from "../levels";
import type { OpenMicrophone } from "../Microphone";
import type { ComputerModules, Phone } from "../Phone";

const CANNOT_OPEN = -10001;
const CANNOT_RECORD = -10003;
const NOT_RECORDING = -10004;
const BROKE_OFF = -10005;
const TAKEN = -10100;
const TAKEN_BY_APP = -20001;
const FREE_AGAIN = -20002;
const DEVICE_LOST = -20003;
const TAKEN_BY_CALL = -20004;

/** Ten times a second there is news: levels for the app, samples for the files. */
const BLOCK = SAMPLE_RATE / 10;

interface Recording {
  /** Known once the files are there; what is heard until then is written after that. */
  paths: Promise<RecordingPaths>;
  samples: number;
  /** What was heard since the last news. */
  block: Int16Array;
  first?: Pick<
    AudioRecordingStopResult,
    "firstAudioFrameReceivedTime" | "firstAudioFrameDurationMs"
  >;
}

/** One app's recorder. It hears the sound; the phone's process writes it to files. */
export class QVAudioRecorderModule implements QVAudioRecorderModuleSpec {
  #microphone: OpenMicrophone | null = null;
  #recording: Recording | null = null;
  #silenceWatch: SilenceWatch | null = null;
  /** The microphone was taken from the app, which has not closed it since. */
  #interrupted = false;
  /** What it had only asked for is not begun any more. */
  #hasAppEnded = false;
  #lastStep: Promise<unknown> = Promise.resolve();
  readonly #unsubscribe: () => void;

  constructor(
    private readonly phone: Phone,
    private readonly computer: ComputerModules,
    private readonly emit: Emit,
  ) {
    this.#unsubscribe = phone.settings.subscribe((now, before) => {
      if (isTaken(now) === isTaken(before)) return;
      const code = now.phoneCall ? TAKEN_BY_CALL : TAKEN_BY_APP;
      void (isTaken(now) ? this.#breakOff(code, "interruption_began") : this.#resume());
    });
  }

  startService(): Promise<NativeResult> {
    return this.#inTurn(async () => (await this.#open()) ?? success());
  }

  stopService(): Promise<NativeResult> {
    return this.#inTurn(async () => {
      await this.#close();
      this.#interrupted = false;
      return success();
    });
  }

  startRecording(options: AudioRecorderOptions) {
    return this.#inTurn(async () => {
      if (this.#recording) return failure(CANNOT_RECORD, "A recording is running already.");
      if (options.sampleRate !== SAMPLE_RATE || options.sampleSize !== 16) {
        return failure(CANNOT_RECORD, `This phone records 16 bits at ${SAMPLE_RATE} Hz only.`);
      }
      const wasOpen = this.#microphone !== null;
      const refused = await this.#open();
      if (refused) return refused;
      const paths = this.#files("begin", {
        opus: options.opusCompression,
        bitRate: options.bitRate,
        clipLength: options.chunkDuration,
      });
      this.#recording = { paths, samples: 0, block: new Int16Array(BLOCK) };
      this.phone.countRecording(1);
      const device = this.#microphone?.device;
      const timestamp = this.phone.clock.now();
      try {
        return success({ ...device, input_device: device, timestamp, ...(await paths) });
      } catch (error) {
        this.#recording = null;
        this.phone.countRecording(-1);
        if (!wasOpen) await this.#close();
        return failure(CANNOT_RECORD, String(error));
      }
    });
  }

  stopRecording() {
    return this.#inTurn(async () => {
      const ended = await this.#finish();
      if (!ended) return failure(NOT_RECORDING, "Nothing is being recorded.");
      return ended.error
        ? { ...failure(BROKE_OFF, ended.error), data: ended.data }
        : success(ended.data);
    });
  }

  async getAudioClipFiles(clipsPath: string) {
    try {
      return success(await this.#files("listClips", clipsPath));
    } catch (error) {
      return failure(CANNOT_RECORD, String(error));
    }
  }

  async startSilentDetection(): Promise<NativeResult> {
    this.#silenceWatch = new SilenceWatch(() => this.#tell("audio_silence_detected", {}));
    return success();
  }

  async stopSilentDetection(): Promise<NativeResult> {
    this.#silenceWatch = null;
    return success();
  }

  async shareAudioFile(): Promise<NativeResult> {
    const path = await this.#files("newestFile");
    if (!path) return failure(CANNOT_RECORD, "There is no recording.");
    void this.phone.shareSheet.show({ title: "Share audio", path });
    return success();
  }

  disconnect(): void {
    this.#unsubscribe();
    this.#hasAppEnded = true;
    void this.stopService();
  }

  /** The reason when it stays closed. */
  async #open(): Promise<NativeResult<never> | null> {
    if (this.#microphone) return null;
    if (this.#hasAppEnded) return failure(CANNOT_OPEN, "The app has ended.");
    const { settings, microphone } = this.phone;
    if (isTaken(settings.now)) return failure(TAKEN, "The microphone is in use elsewhere.");
    if (settings.now.permissions.microphone !== "granted") {
      return failure(CANNOT_OPEN, "The app has no permission for the microphone.");
    }
    if (settings.now.microphoneBroken) return failure(CANNOT_OPEN, "The microphone is broken.");
    await this.#wait(settings.now.openDelay);
    try {
      this.#microphone = await microphone.open(
        (samples) => this.#hear(samples),
        () => void this.#breakOff(DEVICE_LOST, "device_lost"),
      );
      this.#interrupted = false;
      return null;
    } catch (error) {
      return failure(CANNOT_OPEN, String(error));
    }
  }

  async #close(): Promise<void> {
    await this.#finish();
    this.#microphone?.close();
    this.#microphone = null;
  }

  #hear(samples: Int16Array): void {
    this.#silenceWatch?.hear(samples);
    const recording = this.#recording;
    if (!recording) return;
    recording.first ??= {
      firstAudioFrameReceivedTime: this.phone.clock.now(),
      firstAudioFrameDurationMs: (samples.length / SAMPLE_RATE) * 1000,
    };
    let rest = samples;
    while (rest.length > 0) {
      const filled = recording.samples % BLOCK;
      const part = rest.subarray(0, BLOCK - filled);
      recording.block.set(part, filled);
      recording.samples += part.length;
      rest = rest.subarray(part.length);
      if (recording.samples % BLOCK === 0) this.#passOn(recording);
    }
  }

  #passOn(recording: Recording): void {
    const params = levelsOf(recording.block);
    this.#tell("audio_ripples_data", { params });
    this.phone.onLevels(params);
    this.#write(recording.block).catch(() => {
      if (recording === this.#recording) void this.#breakOff(BROKE_OFF, "recording_failed");
    });
  }

  #write(samples: Int16Array): Promise<void> {
    return this.#files("write", new Uint8Array(samples.slice().buffer));
  }

  /** What was recorded, complete on disk unless there is an error. */
  async #finish(): Promise<{ data: AudioRecordingStopResult; error?: string } | null> {
    const recording = this.#recording;
    if (!recording) return null;
    this.#recording = null;
    this.phone.countRecording(-1);
    const { oggFilePath, wavFilePath } = await recording.paths;
    const data = {
      timestamp: this.phone.clock.now(),
      audio_time: recording.samples / SAMPLE_RATE,
      oggFilePath,
      wavFilePath,
      ...recording.first,
    };
    try {
      const rest = recording.block.subarray(0, recording.samples % BLOCK);
      // One after the other; the files are closed even when the rest cannot be written.
      await Promise.all([this.#write(rest), this.#files("finish")]);
      await this.#wait(this.phone.settings.now.finishDelay);
      return { data };
    } catch (error) {
      return { data, error: String(error) };
    }
  }

  /** Ends recording and service, and tells the app why. */
  #breakOff(code: number, event: string): Promise<void> {
    return this.#inTurn(async () => {
      if (!this.#microphone) return;
      const ended = await this.#finish();
      await this.#close();
      this.#interrupted = event === "interruption_began";
      const data = ended ? { data: ended.data } : {};
      this.#tell("audio_exception", { params: { code, event, status: "idle", ...data } });
    });
  }

  #resume(): Promise<void> {
    return this.#inTurn(async () => {
      if (!this.#interrupted || (await this.#open())) return;
      const params = { code: FREE_AGAIN, event: "interruption_ended", status: "active" };
      this.#tell("audio_exception", { params });
    });
  }

  /**
   * Whatever happens to the microphone happens one after the other, and the app
   * hears of it in that order: the answer to a call goes out before the next step.
   */
  #inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = this.#lastStep.then(step);
    const answered = () => new Promise<void>((resolve) => this.phone.clock.later(resolve));
    this.#lastStep = result.then(answered, answered);
    return result;
  }

  async #wait(milliseconds: number): Promise<void> {
    if (milliseconds <= 0) return;
    await new Promise<void>((resolve) => this.phone.clock.after(milliseconds, resolve));
  }

  #files<Name extends keyof AudioFilesModuleSpec>(
    operation: Name,
    ...args: Parameters<AudioFilesModuleSpec[Name]>
  ) {
    const answer = this.computer.call("AudioFilesModule", operation, args);
    return answer as ReturnType<AudioFilesModuleSpec[Name]>;
  }

  #tell<Name extends keyof AudioRecorderEvents>(name: Name, payload: AudioRecorderEvents[Name]) {
    this.emit(name, payload);
  }
}

const isTaken = (settings: PhoneSettings) => settings.microphoneTaken || settings.phoneCall;

function success(): NativeResult<never>;
function success<Data>(data: Data): { code: number; message: string; data: Data };
function success(data?: unknown) {
  return data === undefined ? { code: 0, message: "" } : { code: 0, message: "", data };
}

const failure = (code: number, message: string): NativeResult<never> => ({ code, message });
