import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type {
  AudioRecorderEvents,
  AudioRecorderOptions,
  AudioRecordingStopResult,
  QVAudioRecorderModuleSpec,
} from "../../../src/foundation/native/QVAudioRecorderModule";
import { type AudioFilesModuleSpec, type RecordingPaths, SAMPLE_RATE } from "../../audioFiles";
import type { Emit, PhoneSettings } from "../../contract";
import { computeAudioLevels, SilenceDetector } from "../audioLevels";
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

/**
 * Number of samples in a block of 0.1 seconds. After each block, the recorder sends the volume
 * levels to the app and the samples to the audio files.
 */
const SAMPLES_PER_BLOCK = SAMPLE_RATE / 10;

interface Recording {
  /**
   * Resolves when the audio files have been created. Samples recorded before that are written
   * afterwards.
   */
  paths: Promise<RecordingPaths>;
  sampleCount: number;
  /** Samples recorded since the last complete block. */
  block: Int16Array;
  firstFrame?: Pick<
    AudioRecordingStopResult,
    "firstAudioFrameReceivedTime" | "firstAudioFrameDurationMs"
  >;
}

/**
 * An app's audio recorder. It receives samples from the microphone and sends them to the Node
 * process, which writes the files.
 */
export class QVAudioRecorderModule implements QVAudioRecorderModuleSpec {
  #microphone: MicrophoneHandle | null = null;
  #recording: Recording | null = null;
  #silenceDetector: SilenceDetector | null = null;
  /**
   * Whether another app or a phone call has taken the microphone from this app. Reset when the app
   * closes the microphone, and when the microphone is open again.
   */
  #isInterrupted = false;
  /** Whether the app's runtime has ended. Pending calls must not open the microphone afterwards. */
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
    return this.#enqueue(async () => (await this.#openMicrophone()) ?? createSuccessResult());
  }

  stopService(): Promise<NativeResult> {
    return this.#enqueue(async () => {
      await this.#closeMicrophone();
      this.#isInterrupted = false;
      return createSuccessResult();
    });
  }

  startRecording(options: AudioRecorderOptions) {
    return this.#enqueue(async () => {
      if (this.#recording)
        return createFailureResult(RECORDING_ERROR_CODE, "A recording is already in progress.");
      if (options.sampleRate !== SAMPLE_RATE || options.sampleSize !== 16) {
        return createFailureResult(
          RECORDING_ERROR_CODE,
          `The simulated phone records only 16-bit samples at ${SAMPLE_RATE} Hz.`,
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
      this.phone.adjustActiveRecordingCount(1);
      const device = this.#microphone?.device;
      const timestamp = this.phone.clock.now();
      try {
        return createSuccessResult({
          ...device,
          input_device: device,
          timestamp,
          ...(await paths),
        });
      } catch (error) {
        this.#recording = null;
        this.phone.adjustActiveRecordingCount(-1);
        if (!wasOpen) await this.#closeMicrophone();
        return createFailureResult(RECORDING_ERROR_CODE, String(error));
      }
    });
  }

  stopRecording() {
    return this.#enqueue(async () => {
      const finished = await this.#finishRecording();
      if (!finished)
        return createFailureResult(NOT_RECORDING_CODE, "There is no recording to stop.");
      return finished.error
        ? {
            ...createFailureResult(RECORDING_INTERRUPTED_CODE, finished.error),
            data: finished.data,
          }
        : createSuccessResult(finished.data);
    });
  }

  async getAudioClipFiles(clipsPath: string) {
    try {
      return createSuccessResult(await this.#callAudioFiles("listClips", clipsPath));
    } catch (error) {
      return createFailureResult(RECORDING_ERROR_CODE, String(error));
    }
  }

  async startSilentDetection(): Promise<NativeResult> {
    this.#silenceDetector = new SilenceDetector(() =>
      this.#emitEvent("audio_silence_detected", {}),
    );
    return createSuccessResult();
  }

  async stopSilentDetection(): Promise<NativeResult> {
    this.#silenceDetector = null;
    return createSuccessResult();
  }

  async shareAudioFile(): Promise<NativeResult> {
    const path = await this.#callAudioFiles("getNewestRecording");
    if (!path) return createFailureResult(RECORDING_ERROR_CODE, "There is no recording to share.");
    void this.phone.shareSheet.show({ title: "Share audio", path });
    return createSuccessResult();
  }

  disconnect(): void {
    this.#unsubscribe();
    this.#hasAppEnded = true;
    void this.stopService();
  }

  /** Opens the microphone. Returns null, or the error if opening fails. */
  async #openMicrophone(): Promise<NativeResult<never> | null> {
    if (this.#microphone) return null;
    if (this.#hasAppEnded) return createFailureResult(MICROPHONE_ERROR_CODE, "The app has ended.");
    const { settings, microphone } = this.phone;
    if (isMicrophoneInUse(settings.current))
      return createFailureResult(
        MICROPHONE_IN_USE_CODE,
        "The microphone is in use by another app or a phone call.",
      );
    if (settings.current.permissions.microphone !== "granted") {
      return createFailureResult(
        MICROPHONE_ERROR_CODE,
        "The app has no permission to use the microphone.",
      );
    }
    if (settings.current.microphoneBroken)
      return createFailureResult(MICROPHONE_ERROR_CODE, "The microphone is broken.");
    await this.#sleep(settings.current.openDelay);
    try {
      this.#microphone = await microphone.open(
        (samples) => this.#handleSamples(samples),
        () => void this.#interruptRecording(DEVICE_LOST_CODE, "device_lost"),
      );
      this.#isInterrupted = false;
      return null;
    } catch (error) {
      return createFailureResult(MICROPHONE_ERROR_CODE, String(error));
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
      if (recording.sampleCount % SAMPLES_PER_BLOCK === 0) this.#processAudioBlock(recording);
    }
  }

  #processAudioBlock(recording: Recording): void {
    const params = computeAudioLevels(recording.block);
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

  /**
   * Ends the recording. Returns its result, or null if there is no recording. If `error` is set,
   * the audio files may be incomplete.
   */
  async #finishRecording(): Promise<{ data: AudioRecordingStopResult; error?: string } | null> {
    const recording = this.#recording;
    if (!recording) return null;
    this.#recording = null;
    this.phone.adjustActiveRecordingCount(-1);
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
      // Call `finishRecording` even if the last samples can't be written, because it closes the
      // files. The two calls run in order.
      await Promise.all([this.#writeSamples(remaining), this.#callAudioFiles("finishRecording")]);
      await this.#sleep(this.phone.settings.current.finishDelay);
      return { data };
    } catch (error) {
      return { data, error: String(error) };
    }
  }

  /** Ends the recording, releases the microphone and reports the reason to the app. */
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
   * Runs microphone operations one at a time. Each waits until the previous result has reached the
   * app, so that results and events arrive in order.
   */
  #enqueue<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = this.#lastOperation.then(operation);
    const waitForResultDelivery = () =>
      new Promise<void>((resolve) => this.phone.clock.defer(resolve));
    this.#lastOperation = result.then(waitForResultDelivery, waitForResultDelivery);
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

function createSuccessResult(): NativeResult<never>;
function createSuccessResult<Data>(data: Data): { code: number; message: string; data: Data };
function createSuccessResult(data?: unknown) {
  return data === undefined ? { code: 0, message: "" } : { code: 0, message: "", data };
}

const createFailureResult = (code: number, message: string): NativeResult<never> => ({
  code,
  message,
});
