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
import { isPIPActiveMode, KeepActiveSign, readSettings } from "./KeepActiveSign";
import {
  MicrophoneRecorderState,
  type MicrophoneRecorderStateChange,
} from "./MicrophoneRecorderState";

const { IDLE, STARTING, ACTIVE, RECORDING } = MicrophoneRecorderStatusEnum;

const TAKEN_BY_ANOTHER_APP = -10100;
const STOP_FAILED = -10004;

/** What the phone has answered, and whether that is a success. */
export interface RecorderResult<Data = unknown> extends NativeResult<Data> {
  success: boolean;
}

export type StartRecordingResult = RecorderResult &
  ({ success: true; data: AudioRecordingStartResult } | { success: false; data?: undefined });

/** The recorder's last word on a recording, its length already a number. */
export type FinishedRecording = AudioRecordingStopResult & { audio_time: number };
export type StopRecordingResult = RecorderResult & {
  /** The code of what took the microphone away, when the phone itself has ended the recording. */
  cutOffBy?: number;
} & (
    | { success: true; data: FinishedRecording }
    | { success: false; data: Partial<FinishedRecording> & { audio_time: number } }
  );

/** How the phone itself has ended a recording. */
type CutOff = Pick<AudioExceptionEvent["params"], "code" | "data">;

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
  readonly keepActiveSign = new KeepActiveSign(this);
  #subscriptions: Subscription[] = [];
  /** A recording that the phone has ended, until somebody asks for its end. */
  #cutOff: CutOff | null = null;
  /** The phone gets a start only after this; what is called later must wait for it as well. */
  #startOptions: Promise<unknown> = Promise.resolve();
  #preparedOptions: Promise<AudioRecorderOptions> | null = null;
  /** How many starts the phone has not answered yet. */
  #starts = 0;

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
    this.keepActiveSign.follow();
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
    this.keepActiveSign.stopDynamicIslandMonitor();
  }

  // Microphone and recordings

  async startService(options: Partial<AudioRecorderOptions> = {}): Promise<RecorderResult> {
    const native = await this.#start("startService", options);
    await this.#started(native.code, ACTIVE);
    return withSuccess(native);
  }

  async stopService(): Promise<RecorderResult> {
    this.resetState();
    await this.#startOptions;
    const native = await QVAudioRecorderModule.stopService();
    this.#log("stop service", native);
    if (native.code === 0) {
      // A start that was called before it may have answered meanwhile.
      if (this.state.status === ACTIVE || this.state.status === RECORDING) this.resetState();
      await this.keepActiveSign.cleanupKeepActive();
    }
    return withSuccess(native);
  }

  /** A recording is about to start: what is known by then need not be waited for. */
  prepareRecording(): void {
    this.#preparedOptions = readRecorderOptions();
  }

  /** Ahead of a recording, which then finds the microphone open, or learns why it is not. */
  async openAhead(): Promise<void> {
    await this.#start("startService", {});
  }

  async startRecording(options: Partial<AudioRecorderOptions> = {}): Promise<StartRecordingResult> {
    const native = await this.#start("startRecording", options);
    if (native.code === 0) this.#cutOff = null;
    await this.#started(native.code, RECORDING);
    return withSuccess(native) as StartRecordingResult;
  }

  /** Leaves the microphone open. What the phone has recorded counts also when it was quicker. */
  async stopRecording(): Promise<StopRecordingResult> {
    const cutOff = this.#takeCutOff();
    if (cutOff) return cutOff;
    const start = this.#startOptions;
    // Read beforehand, so that nothing comes between the phone's answer and the new state.
    const [isPIPActive, native] = await Promise.all([
      isPIPActiveMode(),
      this.#startOptions.then(stopNativeRecording),
    ]);
    this.#log("stop recording", native);
    const cutOffMeanwhile = native.code === 0 ? null : this.#takeCutOff();
    if (cutOffMeanwhile) return cutOffMeanwhile;
    // One that did not end may still be open, unless a newer recording has it by now.
    const isStuck = () => native.code !== 0 && start === this.#startOptions;
    if (isStuck()) fireAndForget(withRetries(async () => isStuck() && this.stopService()));
    else await this.#stopped(native.code === 0, isPIPActive);
    return stopResultOf(native);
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

  async getAudioClipFiles(clipsPath: string): Promise<RecorderResult & { data: AudioClipFile[] }> {
    const native = await QVAudioRecorderModule.getAudioClipFiles(clipsPath);
    const clips = native.data ?? [];
    return { ...withSuccess(native), data: clips.sort((a, b) => a.fileIndex - b.fileIndex) };
  }

  readonly getAudioDirPath = audioCacheService.getAudioDirPath.bind(audioCacheService);
  readonly clearAudioCache = audioCacheService.clearAudioCache.bind(audioCacheService);
  readonly clearAudioClipFiles = audioCacheService.clearAudioClipFiles.bind(audioCacheService);
  readonly getAllAudioCacheSize = audioCacheService.getAllAudioCacheSize.bind(audioCacheService);

  // What the phone reports

  readonly handleAudioException = (event: AudioExceptionEvent): void => {
    const { code, event: kind, status, data } = event.params;
    this.#log("audio exception detected", event.params);
    if (status === "idle" || data) this.#cutOff = { code, data };
    if (status === "idle") {
      if (kind === "interruption_began") {
        // A start that is still to be answered gets the microphone afterwards, or learns that it is taken.
        const isStarting = this.#starts > 0;
        this.resetState({ isInterrupted: true, ...(isStarting && { status: STARTING }) });
        // Otherwise nobody in the keyboard would use what the phone opens again.
        if (isKeyboardApp() && !isStarting) fireAndForget(QVAudioRecorderModule.stopService());
      } else {
        this.resetState();
        fireAndForget(this.keepActiveSign.cleanupKeepActive());
        this.emit("onFailure", code);
      }
    } else if (status === "active") {
      this.resetState({ status: ACTIVE });
      fireAndForget(this.keepActiveSign.setupKeepActive());
    }
    if (kind !== "interruption_ended") this.emit("onAudioException", event);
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

  async #start<Name extends "startService" | "startRecording">(
    operation: Name,
    options: Partial<AudioRecorderOptions>,
  ) {
    if (this.state.status === IDLE) this.resetState({ status: STARTING });
    const stored = this.#preparedOptions ?? readRecorderOptions();
    if (operation === "startRecording") this.#preparedOptions = null;
    this.#startOptions = stored;
    this.#starts++;
    const native = await stored
      .then((known) => QVAudioRecorderModule[operation]({ ...known, ...options }))
      .finally(() => this.#starts--);
    this.#log(operation === "startService" ? "start service" : "start recording", native);
    return native;
  }

  async #started(code: number, status: MicrophoneRecorderStatusEnum): Promise<void> {
    if (code === 0) {
      this.resetState({ status });
      await this.keepActiveSign.setupKeepActive();
      return;
    }
    const isInterrupted = code === TAKEN_BY_ANOTHER_APP;
    if (!isInterrupted) this.emit("onFailure", code);
    this.resetState({ isInterrupted });
    await this.keepActiveSign.cleanupKeepActive();
  }

  #takeCutOff(): StopRecordingResult | null {
    const cutOff = this.#cutOff;
    this.#cutOff = null;
    if (!cutOff) return null;
    const { code, data } = cutOff;
    return { ...stopResultOf({ code: data ? 0 : code, message: "", data }), cutOffBy: code };
  }

  async #stopped(success: boolean, isClosing: boolean): Promise<void> {
    if (isClosing) {
      await this.stopService();
    } else if (!success) {
      this.resetState();
      await this.keepActiveSign.cleanupKeepActive();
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
    code: STOP_FAILED,
    message: String(error),
  }));

async function readRecorderOptions(): Promise<AudioRecorderOptions> {
  const settings = await readSettings();
  return {
    builtInMic: settings.enableBuiltInMic,
    sampleSize: DEFAULT_SAMPLE_SIZE,
    sampleRate: settings.audioSampleRate,
    bitRate: settings.audioBitRate,
    opusCompression: settings.enableAudioChunkOpus,
    chunkDuration: settings.audioChunkDuration,
  };
}

const withSuccess = <Data>({ code, message, data }: NativeResult<Data>): RecorderResult<Data> => ({
  success: code === 0,
  code,
  message,
  data,
});

/** The length is always a number; some phones write it as "2.5s". */
function stopResultOf(native: NativeResult<AudioRecordingStopResult>): StopRecordingResult {
  const length = Number.parseFloat(String(native.data?.audio_time ?? 0));
  const data = { ...native.data, audio_time: length };
  return { ...withSuccess(native), data } as StopRecordingResult;
}

export const microphoneRecorderService = new MicrophoneRecorderService();
