import { DEFAULT_SAMPLE_SIZE, isKeyboardApp } from "../../foundation/appConstants";
import { EventEmitter, type Subscription } from "../../foundation/EventEmitter";
import { onNativeEvent } from "../../foundation/native/events";
import type { NativeResult } from "../../foundation/native/NativeResult";
import {
  type AudioClipFile,
  type AudioExceptionEvent,
  type AudioRecorderEvents,
  type AudioRecorderOptions,
  type AudioRecordingStartResult,
  type AudioRecordingStopResult,
  QVAudioRecorderModule,
} from "../../foundation/native/QVAudioRecorderModule";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { retryWithoutDelay, withRetries } from "../../foundation/tasks/withRetries";
import { debugFileService } from "../debugLog/debugFileService";
import { dynamicIslandService } from "./dynamicIsland/dynamicIslandService";
import { audioCacheService } from "./files/audioCacheService";
import {
  isPIPActiveMode,
  KeepActiveController,
  readSettingsOrDefaults,
} from "./KeepActiveController";
import {
  MicrophoneRecorderState,
  type MicrophoneRecorderStateChange,
} from "./MicrophoneRecorderState";

const { IDLE, STARTING, ACTIVE, RECORDING } = MicrophoneRecorderStatusEnum;

const MICROPHONE_TAKEN_CODE = -10100;
const STOP_FAILED_CODE = -10004;
/** Timeout for stopping the native recorder. */
const STOP_TIMEOUT_MS = 5000;

/** The result of a call to the native recorder. `success` is true if the code is 0. */
export interface RecorderCallResult<Data = unknown> extends NativeResult<Data> {
  success: boolean;
}

export type StartRecordingResult = RecorderCallResult &
  ({ success: true; data: AudioRecordingStartResult } | { success: false; data?: undefined });

/**
 * The files and timings of a finished recording. `audio_time` is the duration in seconds and always
 * a number, unlike in the native result.
 */
export type FinishedRecording = AudioRecordingStopResult & { audio_time: number };
export type StopRecordingResult = RecorderCallResult & {
  /** The code of the "audio_exception" event that ended the recording, if any. */
  cutOffBy?: number;
} & (
    | { success: true; data: FinishedRecording }
    | { success: false; data: Partial<FinishedRecording> & { audio_time: number } }
  );

/** An "audio_exception" event that has ended a recording. */
type Interruption = Pick<AudioExceptionEvent["params"], "code" | "data">;

interface MicrophoneRecorderEvents {
  onStateChange: [state: MicrophoneRecorderStateRecord];
  onAudioException: [event: AudioExceptionEvent];
  onAudioSilenceDetected: [event: AudioRecorderEvents["audio_silence_detected"]];
  onAudioRipplesData: [levels: number[]];
  /**
   * Emitted when the microphone can't be opened or is closed by an error, but not when another app
   * has taken it.
   */
  onFailure: [code: number];
}

/**
 * Wraps the native recorder. The microphone stays open between recordings until `stopService` is
 * called. Native error codes are returned in the result instead of being thrown.
 */
export class MicrophoneRecorderService extends EventEmitter<MicrophoneRecorderEvents> {
  readonly microphoneInfoService = new MicrophoneRecorderState();
  /** Keeps the app running on iOS while the microphone is open. */
  readonly keepActiveController = new KeepActiveController(this);
  #subscriptions: Subscription[] = [];
  /**
   * The event that interrupted the last recording. Cleared when `stopRecording` returns the audio
   * recorded before the interruption, or when the next recording starts.
   */
  #interruption: Interruption | null = null;
  /**
   * Resolves when the options for the latest start have been loaded. A stop must wait for this
   * promise, because the native recorder is started only then.
   */
  #pendingStartOptions: Promise<unknown> = Promise.resolve();
  #preparedOptions: Promise<AudioRecorderOptions> | null = null;
  /** The number of native start calls that haven't returned yet. */
  #pendingStartCount = 0;

  constructor() {
    super();
    this.microphoneInfoService.addListener("onStateChange", this.handleStateChange);
  }

  // State

  get state(): MicrophoneRecorderStateRecord {
    return this.microphoneInfoService.state;
  }

  resetState(change?: MicrophoneRecorderStateChange): void {
    this.microphoneInfoService.resetState(change);
    this.keepActiveController.handleStateChange();
  }

  initialize(): void {
    this.destroy();
    this.#subscriptions = [
      onNativeEvent("audio_exception", this.handleAudioException),
      onNativeEvent("audio_silence_detected", this.handleAudioSilenceDetected),
      onNativeEvent("audio_ripples_data", this.handleAudioRipplesData),
    ];
  }

  destroy(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
    this.keepActiveController.stopDynamicIslandMonitor();
  }

  // Microphone and recordings

  async startService(options: Partial<AudioRecorderOptions> = {}): Promise<RecorderCallResult> {
    const nativeResult = await this.#callNativeStart("startService", options);
    await this.#handleStartResult(nativeResult.code, ACTIVE);
    return addSuccessFlag(nativeResult);
  }

  async stopService(): Promise<RecorderCallResult> {
    this.resetState();
    await this.#pendingStartOptions;
    const nativeResult = await QVAudioRecorderModule.stopService();
    this.#log("stop service", nativeResult);
    if (nativeResult.code === 0) {
      // Reset the status again, because a start that was still in flight may have changed it.
      if (this.state.status === ACTIVE || this.state.status === RECORDING) this.resetState();
      await this.keepActiveController.cleanupKeepActive();
    }
    return addSuccessFlag(nativeResult);
  }

  /**
   * Loads the recorder options in advance. Call this when the user taps the voice button, so that
   * the recording starts sooner.
   */
  preloadRecorderOptions(): void {
    this.#preparedOptions = readRecorderOptions();
  }

  /**
   * Opens the microphone before `startRecording` is called, so that the recording starts sooner.
   * Failures are ignored here, because `startRecording` tries again and reports them.
   */
  async openMicrophoneInAdvance(): Promise<void> {
    await this.#callNativeStart("startService", {});
  }

  async startRecording(options: Partial<AudioRecorderOptions> = {}): Promise<StartRecordingResult> {
    const nativeResult = await this.#callNativeStart("startRecording", options);
    if (nativeResult.code === 0) this.#interruption = null;
    await this.#handleStartResult(nativeResult.code, RECORDING);
    return addSuccessFlag(nativeResult) as StartRecordingResult;
  }

  /**
   * Stops the recording. The microphone stays open, except in picture-in-picture mode. If an
   * interruption has already ended the recording, returns what was recorded until then.
   */
  async stopRecording(): Promise<StopRecordingResult> {
    const interruption = this.#takeInterruptedResult();
    if (interruption) return interruption;
    const startOptions = this.#pendingStartOptions;
    // Read the setting in parallel with the native call. Reading it afterwards would delay the
    // state update, and other events could arrive first.
    const [isPIPActive, nativeResult] = await Promise.all([
      isPIPActiveMode(),
      this.#pendingStartOptions.then(stopNativeRecording),
    ]);
    this.#log("stop recording", nativeResult);
    const lateInterruption = nativeResult.code === 0 ? null : this.#takeInterruptedResult();
    if (lateInterruption) return lateInterruption;
    // After a failed stop, the microphone may still be open. Release it, unless another recording
    // has started in the meantime.
    const mayMicrophoneBeOpen = () =>
      nativeResult.code !== 0 && startOptions === this.#pendingStartOptions;
    if (mayMicrophoneBeOpen())
      fireAndForget(withRetries(async () => mayMicrophoneBeOpen() && this.stopService()));
    else await this.#handleStopResult(nativeResult.code === 0, isPIPActive);
    return createStopResult(nativeResult);
  }

  /**
   * Stops a cancelled recording. Its files are kept, because cancelled dictations stay in the
   * history.
   */
  async cancelRecording(): Promise<StopRecordingResult> {
    const result = await this.stopRecording();
    this.#log("cancel recording", result);
    return result;
  }

  async startSilentDetection(): Promise<void> {
    await QVAudioRecorderModule.startSilentDetection();
  }

  async stopSilentDetection(): Promise<void> {
    await QVAudioRecorderModule.stopSilentDetection();
  }

  // Files

  async getAudioClipFiles(
    clipsPath: string,
  ): Promise<RecorderCallResult & { data: AudioClipFile[] }> {
    const nativeResult = await QVAudioRecorderModule.getAudioClipFiles(clipsPath);
    const clips = nativeResult.data ?? [];
    return {
      ...addSuccessFlag(nativeResult),
      data: clips.sort((a, b) => a.fileIndex - b.fileIndex),
    };
  }

  readonly getAudioDirPath = audioCacheService.getAudioDirPath.bind(audioCacheService);
  readonly clearAudioCache = audioCacheService.clearAudioCache.bind(audioCacheService);
  readonly clearAudioClipFiles = audioCacheService.clearAudioClipFiles.bind(audioCacheService);
  readonly getAllAudioCacheSize = audioCacheService.getAllAudioCacheSize.bind(audioCacheService);

  // Events of the native recorder

  readonly handleAudioException = (event: AudioExceptionEvent): void => {
    const { code, event: eventName, status, data } = event.params;
    this.#log("audio exception detected", event.params);
    if (status === "idle" || data) this.#interruption = { code, data };
    if (status === "idle") {
      if (eventName === "interruption_began") {
        // If a start is pending, keep the status "starting". The start either succeeds after the
        // interruption or fails and resets the status itself.
        const isStarting = this.#pendingStartCount > 0;
        this.resetState({ isInterrupted: true, ...(isStarting && { status: STARTING }) });
        // The native recorder reopens the microphone after an interruption. Prevent this in the
        // keyboard, because the keyboard needs the microphone only while recording.
        if (isKeyboardApp() && !isStarting) fireAndForget(QVAudioRecorderModule.stopService());
      } else {
        this.resetState();
        fireAndForget(this.keepActiveController.cleanupKeepActive());
        this.emit("onFailure", code);
      }
    } else if (status === "active") {
      this.resetState({ status: ACTIVE });
      fireAndForget(this.keepActiveController.setupKeepActive());
    }
    if (eventName !== "interruption_ended") this.emit("onAudioException", event);
  };

  readonly handleAudioSilenceDetected = (
    event: AudioRecorderEvents["audio_silence_detected"],
  ): void => {
    this.#log("audio silence detected", event);
    this.emit("onAudioSilenceDetected", event);
  };

  readonly handleAudioRipplesData = ({ params }: { params: number[] }): void => {
    this.emit("onAudioRipplesData", params);
  };

  readonly handleStateChange = (state: MicrophoneRecorderStateRecord): void => {
    this.emit("onStateChange", state);
  };

  async #callNativeStart<Operation extends "startService" | "startRecording">(
    operation: Operation,
    options: Partial<AudioRecorderOptions>,
  ) {
    if (this.state.status === IDLE) this.resetState({ status: STARTING });
    const recorderOptions = this.#preparedOptions ?? readRecorderOptions();
    if (operation === "startRecording") this.#preparedOptions = null;
    this.#pendingStartOptions = recorderOptions;
    this.#pendingStartCount++;
    const nativeResult = await recorderOptions
      .then((defaultOptions) => QVAudioRecorderModule[operation]({ ...defaultOptions, ...options }))
      .finally(() => this.#pendingStartCount--);
    this.#log(operation === "startService" ? "start service" : "start recording", nativeResult);
    return nativeResult;
  }

  async #handleStartResult(code: number, status: MicrophoneRecorderStatusEnum): Promise<void> {
    if (code === 0) {
      this.resetState({ status });
      await this.keepActiveController.setupKeepActive();
      return;
    }
    const isInterrupted = code === MICROPHONE_TAKEN_CODE;
    if (!isInterrupted) this.emit("onFailure", code);
    this.resetState({ isInterrupted });
    await this.keepActiveController.cleanupKeepActive();
  }

  #takeInterruptedResult(): StopRecordingResult | null {
    const interruption = this.#interruption;
    this.#interruption = null;
    if (!interruption) return null;
    const { code, data } = interruption;
    return { ...createStopResult({ code: data ? 0 : code, message: "", data }), cutOffBy: code };
  }

  async #handleStopResult(success: boolean, shouldCloseMicrophone: boolean): Promise<void> {
    if (shouldCloseMicrophone) {
      await this.stopService();
    } else if (!success) {
      this.resetState();
      await this.keepActiveController.cleanupKeepActive();
    } else {
      this.resetState({ status: ACTIVE });
      if (IS_IOS) fireAndForget(dynamicIslandService.update({ activityStatus: "idle" }));
    }
  }

  #log(step: string, content: unknown): void {
    fireAndForget(
      debugFileService.saveLog({ type: `MicrophoneRecorderService: ${step}`, content }),
    );
  }
}

/**
 * Stops the native recorder. Retries immediately after errors, because the user is waiting for the
 * transcript. Returns an error code if all attempts fail or the recorder doesn't respond.
 */
const stopNativeRecording = (): Promise<NativeResult<AudioRecordingStopResult>> => {
  const createFailure = (message: string) => ({ code: STOP_FAILED_CODE, message });
  return Promise.race([
    retryWithoutDelay(() => QVAudioRecorderModule.stopRecording()).catch((error) =>
      createFailure(String(error)),
    ),
    promiseDelay(STOP_TIMEOUT_MS).then(() => createFailure("The recorder doesn't respond.")),
  ]);
};

async function readRecorderOptions(): Promise<AudioRecorderOptions> {
  const settings = await readSettingsOrDefaults();
  return {
    builtInMic: settings.enableBuiltInMic,
    sampleSize: DEFAULT_SAMPLE_SIZE,
    sampleRate: settings.audioSampleRate,
    bitRate: settings.audioBitRate,
    opusCompression: settings.enableAudioChunkOpus,
    chunkDuration: settings.audioChunkDuration,
  };
}

const addSuccessFlag = <Data>({
  code,
  message,
  data,
}: NativeResult<Data>): RecorderCallResult<Data> => ({
  success: code === 0,
  code,
  message,
  data,
});

/** Converts `audio_time` to a number, because some devices return a string such as "2.5s". */
function createStopResult(
  nativeResult: NativeResult<AudioRecordingStopResult>,
): StopRecordingResult {
  const durationSeconds = Number.parseFloat(String(nativeResult.data?.audio_time ?? 0));
  const data = { ...nativeResult.data, audio_time: durationSeconds };
  return { ...addSuccessFlag(nativeResult), data } as StopRecordingResult;
}

export const microphoneRecorderService = new MicrophoneRecorderService();
