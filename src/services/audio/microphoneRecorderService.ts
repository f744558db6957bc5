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
import { retryImmediately, withRetries } from "../../foundation/tasks/withRetries";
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

/** What the phone has answered, and whether that is a success. */
export interface RecorderCallResult<Data = unknown> extends NativeResult<Data> {
  success: boolean;
}

export type StartRecordingResult = RecorderCallResult &
  ({ success: true; data: AudioRecordingStartResult } | { success: false; data?: undefined });

/** The recorder's last word on a recording, its length already a number. */
export type FinishedRecording = AudioRecordingStopResult & { audio_time: number };
export type StopRecordingResult = RecorderCallResult & {
  /** The code of what took the microphone away, when the phone itself has ended the recording. */
  cutOffBy?: number;
} & (
    | { success: true; data: FinishedRecording }
    | { success: false; data: Partial<FinishedRecording> & { audio_time: number } }
  );

/** How the phone itself has ended a recording. */
type Interruption = Pick<AudioExceptionEvent["params"], "code" | "data">;

interface MicrophoneRecorderEvents {
  onStateChange: [state: MicrophoneRecorderStateRecord];
  onAudioException: [event: AudioExceptionEvent];
  onAudioSilenceDetected: [event: AudioRecorderEvents["audio_silence_detected"]];
  onAudioRipplesData: [levels: number[]];
  /** It did not open, or has closed by itself. */
  onFailure: [code: number];
}

/**
 * The only way to the phone's recorder. The microphone can stay open between
 * recordings; whoever opens it closes it. No failure of the phone is thrown.
 */
export class MicrophoneRecorderService extends EventEmitter<MicrophoneRecorderEvents> {
  readonly microphoneInfoService = new MicrophoneRecorderState();
  /** What keeps the microphone open beyond the app, and tells people that it is. */
  readonly keepActiveController = new KeepActiveController(this);
  #subscriptions: Subscription[] = [];
  /** A recording that the phone has ended, until somebody asks for its end. */
  #interruption: Interruption | null = null;
  /** The phone gets a start only after this; what is called later must wait for it as well. */
  #pendingStartOptions: Promise<unknown> = Promise.resolve();
  #preparedOptions: Promise<AudioRecorderOptions> | null = null;
  /** How many starts the phone has not answered yet. */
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
      // A start that was called before it may have answered meanwhile.
      if (this.state.status === ACTIVE || this.state.status === RECORDING) this.resetState();
      await this.keepActiveController.cleanupKeepActive();
    }
    return addSuccessFlag(nativeResult);
  }

  /** A recording is about to start: what is known by then need not be waited for. */
  preloadRecorderOptions(): void {
    this.#preparedOptions = readRecorderOptions();
  }

  /** Ahead of a recording, which then finds the microphone open, or learns why it is not. */
  async openInAdvance(): Promise<void> {
    await this.#callNativeStart("startService", {});
  }

  async startRecording(options: Partial<AudioRecorderOptions> = {}): Promise<StartRecordingResult> {
    const nativeResult = await this.#callNativeStart("startRecording", options);
    if (nativeResult.code === 0) this.#interruption = null;
    await this.#handleStartResult(nativeResult.code, RECORDING);
    return addSuccessFlag(nativeResult) as StartRecordingResult;
  }

  /** Leaves the microphone open. What the phone has recorded counts also when it was quicker. */
  async stopRecording(): Promise<StopRecordingResult> {
    const interruption = this.#takeInterruption();
    if (interruption) return interruption;
    const startOptions = this.#pendingStartOptions;
    // Read beforehand, so that nothing comes between the phone's answer and the new state.
    const [isPIPActive, nativeResult] = await Promise.all([
      isPIPActiveMode(),
      this.#pendingStartOptions.then(stopNativeRecording),
    ]);
    this.#log("stop recording", nativeResult);
    const lateInterruption = nativeResult.code === 0 ? null : this.#takeInterruption();
    if (lateInterruption) return lateInterruption;
    // One that did not end may still be open, unless a newer recording has it by now.
    const mayStillBeOpen = () =>
      nativeResult.code !== 0 && startOptions === this.#pendingStartOptions;
    if (mayStillBeOpen())
      fireAndForget(withRetries(async () => mayStillBeOpen() && this.stopService()));
    else await this.#handleStopResult(nativeResult.code === 0, isPIPActive);
    return createStopResult(nativeResult);
  }

  /** The files stay: what makes it a cancelled recording is its row in the history. */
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

  // What the phone reports

  readonly handleAudioException = (event: AudioExceptionEvent): void => {
    const { code, event: eventName, status, data } = event.params;
    this.#log("audio exception detected", event.params);
    if (status === "idle" || data) this.#interruption = { code, data };
    if (status === "idle") {
      if (eventName === "interruption_began") {
        // A start that is still to be answered gets the microphone afterwards, or learns that it is taken.
        const isStarting = this.#pendingStartCount > 0;
        this.resetState({ isInterrupted: true, ...(isStarting && { status: STARTING }) });
        // Otherwise nobody in the keyboard would use what the phone opens again.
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

  #takeInterruption(): StopRecordingResult | null {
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

/** The user waits for the text. A recorder that doesn't respond counts as one that has failed. */
const stopNativeRecording = (): Promise<NativeResult<AudioRecordingStopResult>> =>
  retryImmediately(() => QVAudioRecorderModule.stopRecording()).catch((error) => ({
    code: STOP_FAILED_CODE,
    message: String(error),
  }));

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

/** The length is always a number; some phones write it as "2.5s". */
function createStopResult(
  nativeResult: NativeResult<AudioRecordingStopResult>,
): StopRecordingResult {
  const durationSeconds = Number.parseFloat(String(nativeResult.data?.audio_time ?? 0));
  const data = { ...nativeResult.data, audio_time: durationSeconds };
  return { ...addSuccessFlag(nativeResult), data } as StopRecordingResult;
}

export const microphoneRecorderService = new MicrophoneRecorderService();
