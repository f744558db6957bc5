import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type {
  AudioRecorderEvents,
  AudioRecorderOptions,
  AudioRecordingStopResult,
  QVAudioRecorderModuleSpec,
} from "../../../src/foundation/native/QVAudioRecorderModule";
import { type AudioFilesModuleSpec, type RecordingPaths, SAMPLE_RATE } from "../../audioFiles";
import type { Emit, PhoneSettings } from "../../contract";
import { computeLevels, SilenceDetector } from "../audioLevels";
import type { MicrophoneHandle } from "../Microphone";
import type { BackendModules, Phone } from "../Phone";

const MICROPHONE_ERROR_CODE = -10001;
const RECORDING_ERROR_CODE = -10003;
const NOT_RECORDING_CODE = -10004;
const RECORDING_INTERRUPTED_CODE = -10005;
const MICROPHONE_IN_USE_CODE = -10100;
const INTERRUPTED_BY_APP_CODE = -20001;
const INTERRUPTION_ENDED_CODE = -20002;
const DEVICE_LOST_CODE = -20003;
const INTERRUPTED_BY_CALL_CODE = -20004;

/** Ten times a second there is news: levels for the app, samples for the files. */
const SAMPLES_PER_BLOCK = SAMPLE_RATE / 10;

interface Recording {
  /** Known once the files are there; what is heard until then is written after that. */
  paths: Promise<RecordingPaths>;
  sampleCount: number;
  /** What was heard since the last news. */
  block: Int16Array;
  firstFrame?: Pick<
    AudioRecordingStopResult,
    "firstAudioFrameReceivedTime" | "firstAudioFrameDurationMs"
  >;
}

/** One app's recorder. It hears the sound; the phone's process writes it to files. */
export class QVAudioRecorderModule implements QVAudioRecorderModuleSpec {
  #microphone: MicrophoneHandle | null = null;
  #recording: Recording | null = null;
  #silenceDetector: SilenceDetector | null = null;
  /** The microphone was taken from the app, which has not closed it since. */
  #isInterrupted = false;
  /** What it had only asked for is not begun any more. */
  #hasAppEnded = false;
  #lastOperation: Promise<unknown> = Promise.resolve();
  readonly #unsubscribe: () => void;

  constructor(
    private readonly phone: Phone,
    private readonly backendModules: BackendModules,
    private readonly emit: Emit,
  ) {
    this.#unsubscribe = phone.settings.subscribe((current, previous) => {
      if (isMicrophoneInUse(current) === isMicrophoneInUse(previous)) return;
      const code = current.phoneCall ? INTERRUPTED_BY_CALL_CODE : INTERRUPTED_BY_APP_CODE;
      void (isMicrophoneInUse(current)
        ? this.#interruptRecording(code, "interruption_began")
        : this.#reopenMicrophone());
    });
  }

  startService(): Promise<NativeResult> {
    return this.#enqueue(async () => (await this.#openMicrophone()) ?? success());
  }

  stopService(): Promise<NativeResult> {
    return this.#enqueue(async () => {
      await this.#closeMicrophone();
      this.#isInterrupted = false;
      return success();
    });
  }

  startRecording(options: AudioRecorderOptions) {
    return this.#enqueue(async () => {
      if (this.#recording) return failure(RECORDING_ERROR_CODE, "A recording is running already.");
      if (options.sampleRate !== SAMPLE_RATE || options.sampleSize !== 16) {
        return failure(
          RECORDING_ERROR_CODE,
          `This phone records 16 bits at ${SAMPLE_RATE} Hz only.`,
        );
      }
      const wasOpen = this.#microphone !== null;
      const openError = await this.#openMicrophone();
      if (openError) return openError;
      const paths = this.#callAudioFiles("createRecording", {
        isOpus: options.opusCompression,
        bitRate: options.bitRate,
        clipDurationSeconds: options.chunkDuration,
      });
      this.#recording = { paths, sampleCount: 0, block: new Int16Array(SAMPLES_PER_BLOCK) };
      this.phone.changeRecordingCount(1);
      const device = this.#microphone?.device;
      const timestamp = this.phone.clock.now();
      try {
        return success({ ...device, input_device: device, timestamp, ...(await paths) });
      } catch (error) {
        this.#recording = null;
        this.phone.changeRecordingCount(-1);
        if (!wasOpen) await this.#closeMicrophone();
        return failure(RECORDING_ERROR_CODE, String(error));
      }
    });
  }

  stopRecording() {
    return this.#enqueue(async () => {
      const finished = await this.#finishRecording();
      if (!finished) return failure(NOT_RECORDING_CODE, "Nothing is being recorded.");
      return finished.error
        ? { ...failure(RECORDING_INTERRUPTED_CODE, finished.error), data: finished.data }
        : success(finished.data);
    });
  }

  async getAudioClipFiles(clipsPath: string) {
    try {
      return success(await this.#callAudioFiles("listClips", clipsPath));
    } catch (error) {
      return failure(RECORDING_ERROR_CODE, String(error));
    }
  }

  async startSilentDetection(): Promise<NativeResult> {
    this.#silenceDetector = new SilenceDetector(() =>
      this.#emitEvent("audio_silence_detected", {}),
    );
    return success();
  }

  async stopSilentDetection(): Promise<NativeResult> {
    this.#silenceDetector = null;
    return success();
  }

  async shareAudioFile(): Promise<NativeResult> {
    const path = await this.#callAudioFiles("getNewestRecording");
    if (!path) return failure(RECORDING_ERROR_CODE, "There is no recording.");
    void this.phone.shareSheet.show({ title: "Share audio", path });
    return success();
  }

  disconnect(): void {
    this.#unsubscribe();
    this.#hasAppEnded = true;
    void this.stopService();
  }

  /** The reason when it stays closed. */
  async #openMicrophone(): Promise<NativeResult<never> | null> {
    if (this.#microphone) return null;
    if (this.#hasAppEnded) return failure(MICROPHONE_ERROR_CODE, "The app has ended.");
    const { settings, microphone } = this.phone;
    if (isMicrophoneInUse(settings.current))
      return failure(MICROPHONE_IN_USE_CODE, "The microphone is in use elsewhere.");
    if (settings.current.permissions.microphone !== "granted") {
      return failure(MICROPHONE_ERROR_CODE, "The app has no permission for the microphone.");
    }
    if (settings.current.microphoneBroken)
      return failure(MICROPHONE_ERROR_CODE, "The microphone is broken.");
    await this.#sleep(settings.current.openDelay);
    try {
      this.#microphone = await microphone.open(
        (samples) => this.#handleSamples(samples),
        () => void this.#interruptRecording(DEVICE_LOST_CODE, "device_lost"),
      );
      this.#isInterrupted = false;
      return null;
    } catch (error) {
      return failure(MICROPHONE_ERROR_CODE, String(error));
    }
  }

  async #closeMicrophone(): Promise<void> {
    await this.#finishRecording();
    this.#microphone?.close();
    this.#microphone = null;
  }

  #handleSamples(samples: Int16Array): void {
    this.#silenceDetector?.addSamples(samples);
    const recording = this.#recording;
    if (!recording) return;
    recording.firstFrame ??= {
      firstAudioFrameReceivedTime: this.phone.clock.now(),
      firstAudioFrameDurationMs: (samples.length / SAMPLE_RATE) * 1000,
    };
    let remaining = samples;
    while (remaining.length > 0) {
      const filledLength = recording.sampleCount % SAMPLES_PER_BLOCK;
      const part = remaining.subarray(0, SAMPLES_PER_BLOCK - filledLength);
      recording.block.set(part, filledLength);
      recording.sampleCount += part.length;
      remaining = remaining.subarray(part.length);
      if (recording.sampleCount % SAMPLES_PER_BLOCK === 0) this.#processBlock(recording);
    }
  }

  #processBlock(recording: Recording): void {
    const params = computeLevels(recording.block);
    this.#emitEvent("audio_ripples_data", { params });
    this.phone.onAudioLevels(params);
    this.#writeSamples(recording.block).catch(() => {
      if (recording === this.#recording)
        void this.#interruptRecording(RECORDING_INTERRUPTED_CODE, "recording_failed");
    });
  }

  #writeSamples(samples: Int16Array): Promise<void> {
    return this.#callAudioFiles("writeSamples", new Uint8Array(samples.slice().buffer));
  }

  /** What was recorded, complete on disk unless there is an error. */
  async #finishRecording(): Promise<{ data: AudioRecordingStopResult; error?: string } | null> {
    const recording = this.#recording;
    if (!recording) return null;
    this.#recording = null;
    this.phone.changeRecordingCount(-1);
    const { oggFilePath, wavFilePath } = await recording.paths;
    const data = {
      timestamp: this.phone.clock.now(),
      audio_time: recording.sampleCount / SAMPLE_RATE,
      oggFilePath,
      wavFilePath,
      ...recording.firstFrame,
    };
    try {
      const remaining = recording.block.subarray(0, recording.sampleCount % SAMPLES_PER_BLOCK);
      // One after the other; the files are closed even when the rest cannot be written.
      await Promise.all([this.#writeSamples(remaining), this.#callAudioFiles("finishRecording")]);
      await this.#sleep(this.phone.settings.current.finishDelay);
      return { data };
    } catch (error) {
      return { data, error: String(error) };
    }
  }

  /** Ends recording and service, and tells the app why. */
  #interruptRecording(code: number, event: string): Promise<void> {
    return this.#enqueue(async () => {
      if (!this.#microphone) return;
      const finished = await this.#finishRecording();
      await this.#closeMicrophone();
      this.#isInterrupted = event === "interruption_began";
      const data = finished ? { data: finished.data } : {};
      this.#emitEvent("audio_exception", { params: { code, event, status: "idle", ...data } });
    });
  }

  #reopenMicrophone(): Promise<void> {
    return this.#enqueue(async () => {
      if (!this.#isInterrupted || (await this.#openMicrophone())) return;
      const params = {
        code: INTERRUPTION_ENDED_CODE,
        event: "interruption_ended",
        status: "active",
      };
      this.#emitEvent("audio_exception", { params });
    });
  }

  /**
   * Whatever happens to the microphone happens one after the other, and the app
   * hears of it in that order: the answer to a call goes out before the next step.
   */
  #enqueue<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = this.#lastOperation.then(operation);
    const waitForDelivery = () => new Promise<void>((resolve) => this.phone.clock.defer(resolve));
    this.#lastOperation = result.then(waitForDelivery, waitForDelivery);
    return result;
  }

  async #sleep(durationMs: number): Promise<void> {
    if (durationMs <= 0) return;
    await new Promise<void>((resolve) => this.phone.clock.runAfter(durationMs, resolve));
  }

  #callAudioFiles<Name extends keyof AudioFilesModuleSpec>(
    operation: Name,
    ...args: Parameters<AudioFilesModuleSpec[Name]>
  ) {
    const result = this.backendModules.call("AudioFilesModule", operation, args);
    return result as ReturnType<AudioFilesModuleSpec[Name]>;
  }

  #emitEvent<Name extends keyof AudioRecorderEvents>(
    name: Name,
    payload: AudioRecorderEvents[Name],
  ) {
    this.emit(name, payload);
  }
}

const isMicrophoneInUse = (settings: PhoneSettings) =>
  settings.microphoneTaken || settings.phoneCall;

function success(): NativeResult<never>;
function success<Data>(data: Data): { code: number; message: string; data: Data };
function success(data?: unknown) {
  return data === undefined ? { code: 0, message: "" } : { code: 0, message: "", data };
}

const failure = (code: number, message: string): NativeResult<never> => ({ code, message });
