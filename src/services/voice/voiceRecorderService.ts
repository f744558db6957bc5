import { isKeyboardApp } from "../../foundation/appConstants";
import { IS_TALVORAN_DEBUG, TIME_UNITS } from "../../foundation/configConstants";
import { EventEmitter, type Subscription } from "../../foundation/EventEmitter";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import type {
  AudioExceptionEvent,
  AudioRecordingStartResult,
  AudioRecordingStopResult,
} from "../../foundation/native/QVAudioRecorderModule";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderPolicyEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { TalvoranWebSocketServerErrorCodeEnum, VOICE_SOCKET_PATH } from "../../foundation/protocol";
import { cleanMarkdownText } from "../../foundation/text/cleanMarkdownText";
import { parseImportantNotification } from "../../foundation/text/importantNotification";
import { uuidV4 } from "../../foundation/uuid";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { t } from "../../i18n/i18n";
import { userInfoService } from "../account/userInfoService";
import { networkInfoService } from "../api/networkInfoService";
import { debugFileService } from "../audio/debugFileService";
import { microphoneRecorderService } from "../audio/microphoneRecorderService";
import { voiceHistoryService } from "../history/voiceHistoryService";
import { voiceRetryService } from "../history/voiceRetryService";
import type { AudioContextRecord } from "./audioContextRecord";
import { audioContextService } from "./audioContextService";
import { isPasswordField, readKeyboardInputContext } from "./keyboardInputContext";
import {
  audioStartupLatency,
  endMessageOf,
  type FinishedRecording,
  modeMessageOf,
  startMessageOf,
} from "./session/recordingMessages";
import { findRefusal, gatherStartFacts, type Refusal, type StartFacts } from "./session/startFacts";
import { POOR_CONNECTION_CLOSE_CODES } from "./socket/closeReasons";
import {
  TalvoranWebSocketService,
  type WebSocketErrorInfo,
} from "./socket/TalvoranWebSocketService";
import type { ServerVoiceMessage } from "./socket/voiceMessages";
import { VoiceRecorderChunkHandler } from "./VoiceRecorderChunkHandler";
import { VoiceRecorderState } from "./VoiceRecorderState";
import { VoiceRecorderTimeLimiter } from "./VoiceRecorderTimeLimiter";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;
const {
  AUDIO_FAILED,
  NETWORK_ERROR,
  PROCESSING_TIMEOUT,
  RECORDING_LIMIT,
  UNKNOWN_ERROR,
  WEBSOCKET_ERROR,
} = VoiceRecorderErrorTypeEnum;

const RECORDING_LIMIT_TIME = 9 * TIME_UNITS.MINUTE;
const WARNING_TIME = (IS_TALVORAN_DEBUG ? 1 : 8) * TIME_UNITS.MINUTE;
/** How long the refined text is awaited after the stop. */
const REFINING_TIME = 20 * TIME_UNITS.SECOND;
/** How long an outcome stays before the session is idle again. */
const OUTCOME_TIME = 3 * TIME_UNITS.SECOND;
/** How long the socket has before the whole recording is uploaded beside it. */
const FALLBACK_TIME = 3 * TIME_UNITS.SECOND;
/** With more clips than this unacknowledged at the stop, the socket lags behind. */
const MOST_CLIPS_UNDER_WAY = 3;
/** In seconds: a shorter recording was a slip of the finger. */
const SHORTEST_RECORDING = 0.5;

/** What the user may send again as it is. */
export const RETRYABLE_VOICE_ERROR_TYPES: ReadonlySet<VoiceRecorderErrorTypeEnum> = new Set([
  WEBSOCKET_ERROR,
  NETWORK_ERROR,
  PROCESSING_TIMEOUT,
  UNKNOWN_ERROR,
]);

type Timer = ReturnType<typeof setTimeout>;
type RecordingFiles = Pick<AudioRecordingStopResult, "oggFilePath" | "wavFilePath">;

interface VoiceRecorderEvents {
  onStateChange: [state: VoiceRecorderStateRecord];
  onImportantNotification: [notification: ImportantNotification];
  onWebSocketReceiveMessage: [message: ServerVoiceMessage];
}

/**
 * Controls one dictation at a time: from the start of the microphone over the
 * clips on the socket to the refined text, with an upload of the whole recording
 * where the socket fails.
 *
 * Every start has a number. A stop, a cancel or the end of the service gives the
 * number away; a start that no longer holds it leaves nothing behind. After the
 * start, the audio id plays that part: work for another id than the state's has
 * been overtaken.
 */
export class VoiceRecorderService extends EventEmitter<VoiceRecorderEvents> {
  readonly voiceInfoService = new VoiceRecorderState();
  readonly webSocketService = new TalvoranWebSocketService({ apiPath: VOICE_SOCKET_PATH });
  readonly timeLimiter = new VoiceRecorderTimeLimiter({
    limitTime: RECORDING_LIMIT_TIME,
    warnTime: WARNING_TIME,
    onTimeLimit: () => this.stopRecording(true),
    onTimeWarning: () => this.setState({ shouldShowWarning: true }),
  });
  readonly chunkHandler = new VoiceRecorderChunkHandler(
    this.voiceInfoService,
    this.webSocketService,
  );

  #subscriptions: Subscription[] = [];
  #refiningTimer?: Timer;
  #resetStateTimer?: Timer;
  #enableHttpTimer?: Timer;
  /** The number of the start under way; none while nothing starts. */
  #start: number | null = null;
  #starts = 0;
  #uploads = 0;
  /** The recording whose words go into a password field. */
  #secretAudioId = "";
  /** The last start with all that it had to take back. */
  #lastStart: Promise<unknown> = Promise.resolve();

  get state(): VoiceRecorderStateRecord {
    return this.voiceInfoService.state;
  }

  setState(change: Partial<VoiceRecorderStateRecord>): void {
    this.voiceInfoService.setState(change);
  }

  resetState(change: Partial<VoiceRecorderStateRecord> = {}): void {
    this.voiceInfoService.resetState(change);
  }

  // Life of the service

  initialize(): void {
    this.clearTimers();
    this.initListeners();
    userInfoService.getUserInfo().then((user) => {
      const auth = user?.auth;
      this.webSocketService.updateUserToken({
        userId: auth?.user_id ?? "",
        token: auth?.refresh_token ?? "",
      });
      if (auth && !this.webSocketService.isConnected()) this.webSocketService.connect();
    }, logFailure);
  }

  /** With `closeSocket` false the connection outlives the listening. */
  destroy(closeSocket = true): void {
    this.#voidStart();
    this.clearTimers();
    this.clearListeners();
    if (closeSocket) this.webSocketService.cleanup();
    else this.webSocketService.resetState();
  }

  initListeners(): void {
    this.clearListeners();
    const socket = this.webSocketService;
    const recorder = microphoneRecorderService;
    this.#subscriptions = [
      socket.addListener("onReceiveMessage", this.handleWebSocketReceiveMessage),
      socket.addListener("onImportantNotification", this.handleImportantNotification),
      socket.addListener("onError", this.handleWebSocketError),
      socket.addListener("onLog", this.handleWebSocketLog),
      recorder.addListener("onAudioException", this.handleAudioException),
      recorder.addListener("onAudioSilenceDetected", this.handleAudioSilenceDetected),
      recorder.addListener("onAudioRipplesData", this.handleAudioRipplesData),
      this.voiceInfoService.addListener("onStateChange", this.handleStateChange),
    ];
  }

  clearListeners(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
  }

  async startService(): Promise<void> {
    this.#log("startService");
    await microphoneRecorderService.startService();
  }

  async stopService(): Promise<void> {
    this.#log("stopService");
    await this.cancelRecording();
    await microphoneRecorderService.stopService();
  }

  /** An open microphone that nobody uses is closed, unless a newer recording has it. */
  async closeMicrophone(): Promise<void> {
    if (this.#start !== null || this.state.status === RECORDING) return;
    await microphoneRecorderService.stopService();
  }

  // Start

  /** False when the start is refused or given up, or when there is a recording already. */
  async startRecording(): Promise<false | undefined> {
    if (this.#start !== null || this.state.status === RECORDING) return false;
    const userStartTime = Date.now();
    this.#log("startRecording");
    const { status, audioId } = this.state;
    // Its text would find nobody any more; in the history it can be sent again.
    if (status === PROCESSING && audioId) this.#updateHistory(audioId, { status: "error" });
    this.clearTimers();
    this.webSocketService.resetState();

    const number = ++this.#starts;
    this.#start = number;
    this.resetState({ status: STARTING });
    const isVoid = () => this.#start !== number;
    const run = this.#runStart(userStartTime, isVoid, this.#lastStart).finally(() => {
      if (!isVoid()) this.#start = null;
    });
    this.#lastStart = run.catch(() => {});
    return run;
  }

  async #runStart(
    userStartTime: number,
    isVoid: () => boolean,
    earlierStart: Promise<unknown>,
  ): Promise<false | undefined> {
    const refusal = await findRefusal();
    // One that was given up may still be closing the microphone.
    await earlierStart;
    if (isVoid()) return false;
    if (refusal) return this.#refuse(refusal);

    // Everything is asked for while the microphone opens.
    const facts = gatherStartFacts().catch(() => null);
    const native = await microphoneRecorderService.startRecording();
    const known = native.success ? await facts : null;
    if (isVoid()) {
      if (native.success) await this.#takeBack(native.data);
      return false;
    }
    if (!native.success) {
      const message = audioExceptionMessages(native.code);
      return this.#refuse({ errorType: AUDIO_FAILED, code: native.code, message });
    }
    if (!known) {
      const message = t(ERROR_MESSAGES.TRANSCRIPT_FAILED);
      this.#refuse({ errorType: UNKNOWN_ERROR, message });
      await this.#takeBack(native.data);
      return false;
    }
    if (known.context.voiceRecorderPolicy === VoiceRecorderPolicyEnum.DISABLED) {
      this.resetState({ status: IDLE });
      this.webSocketService.resetState();
      this.startResetStateTimer();
      await this.#takeBack(native.data);
      return false;
    }
    this.#beginRecording(userStartTime, native.data, known);
    return undefined;
  }

  #refuse({ errorType, code = -1, message, log }: Refusal): false {
    this.resetState({ status: ERROR, errorType, errorDetails: { code, message } });
    this.webSocketService.resetState();
    this.startResetStateTimer();
    if (log) this.#log(`start recording failed: ${log[0]}`, log[1]);
    return false;
  }

  /** A recording that nobody wants any more leaves no file. */
  async #takeBack(files: RecordingFiles): Promise<void> {
    await microphoneRecorderService.cancelRecording();
    await microphoneRecorderService.clearAudioCache(files.oggFilePath);
    // A start that waits for this one opens it again.
    if (isKeyboardApp()) await microphoneRecorderService.stopService();
  }

  /** In one go, so that nothing of the recording is sent ahead of its start. */
  #beginRecording(userStartTime: number, native: AudioRecordingStartResult, facts: StartFacts) {
    const { context, settings } = facts;
    const sessionMode = context.voiceSessionMode ?? VoiceSessionModeEnum.TRANSCRIPT;
    const audioId = uuidV4();
    const socket = this.webSocketService;
    this.resetState({
      status: RECORDING,
      audioId,
      sessionMode,
      userStartTime,
      startRecordingTime: native.timestamp,
      recordingDeadlineTime: Date.now() + RECORDING_LIMIT_TIME,
      inputDevice: native.input_device,
      outputDevice: native.output_device,
    });
    this.#secretAudioId = isPasswordField(context) ? audioId : "";
    socket.updateSessionId(audioId);
    socket.setMessageSendEnabled(context.voiceRecorderPolicy !== VoiceRecorderPolicyEnum.OFFLINE);
    const startMessage = startMessageOf(audioId, native, facts);
    socket.sendMessage(audioId, startMessage);
    const isOpus = settings.enableAudioChunkOpus;
    this.chunkHandler.startHandle(isOpus ? native.oggClipsPath : native.wavClipsPath);
    this.timeLimiter.startLimit();
    socket.setMaxAudioChunkQueueSize(settings.websocketMaxQueueSize);
    const modeMessage = modeMessageOf(audioId, sessionMode, facts);
    socket.sendMessage(audioId, modeMessage);
    voiceHistoryService
      .addHistoryWithStartAudioParams(
        startMessage,
        isOpus ? native.oggFilePath : native.wavFilePath,
        sessionMode,
        modeMessage.parameters,
      )
      .catch(logFailure);
  }

  /** True when a start was under way, which now comes to nothing. */
  #voidStart(): boolean {
    const wasStarting = this.#start !== null;
    this.#start = null;
    return wasStarting;
  }

  // Held sending: the selected text of a rewrite may become known only after the start

  async enableSending(): Promise<void> {
    this.#log("enableSending");
    const { audioId } = this.state;
    const context = (await readKeyboardInputContext()) ?? {};
    const audioContext = await audioContextService.getAudioContext();
    if (audioId && this.state.audioId === audioId) {
      this.#updateHistory(audioId, { audio_context: audioContext });
      this.#refreshQueuedStart(audioId, context, audioContext);
    }
    this.webSocketService.setMessageSendEnabled(true);
    this.webSocketService.processMessageQueue();
  }

  disableSending(): void {
    this.#log("disableSending");
    this.webSocketService.setMessageSendEnabled(false);
  }

  #refreshQueuedStart(
    audioId: string,
    context: KeyboardInputContext,
    audioContext: AudioContextRecord,
  ): void {
    const messages = this.webSocketService
      .getMessageQueue()
      .flatMap(({ sessionId, message }) => (sessionId === audioId && message ? [message] : []));
    const start = messages.find((message) => message.type === "start_audio");
    if (start) start.audio_context = audioContext;
    const mode = messages.find((message) => message.type === "set_mode_config");
    if (mode && context.voiceSessionMode === VoiceSessionModeEnum.COMMAND) {
      mode.parameters = { selected_text: context.selectedText };
    }
  }

  // Stop

  /** True when the recording goes on to be turned into text. */
  async stopRecording(isTimeLimit = false): Promise<boolean> {
    this.#log("stopRecording");
    const { audioId, status } = this.state;
    if (!audioId) {
      this.#voidStart();
      this.clearTimers();
      this.resetState({ status: IDLE });
      this.webSocketService.resetState();
      return false;
    }
    // The user's stop and the time limit's may meet: the recording ends once.
    if (status !== RECORDING) return false;
    this.clearTimers();
    this.setState({
      status: PROCESSING,
      audioRipplesData: [],
      userOverTime: Date.now(),
      ...(isTimeLimit && {
        errorType: RECORDING_LIMIT,
        errorDetails: { code: -1, message: t(ERROR_MESSAGES.RECORDING_ENDED) },
      }),
    });
    const clips = this.chunkHandler.state.audioClipsPath;
    const native = await microphoneRecorderService.stopRecording();
    const goesOn = native.success && (await this.#finishRecording(audioId, native.data));
    if (!native.success) this.#failRecorder(audioId, native.code);
    this.#tidyUp(clips);
    return goesOn;
  }

  #failRecorder(audioId: string, code: number): void {
    if (this.state.audioId !== audioId) return;
    this.clearTimers();
    this.resetState({
      status: ERROR,
      errorType: AUDIO_FAILED,
      errorDetails: { code, message: audioExceptionMessages(code) },
    });
    this.webSocketService.resetState();
    this.startResetStateTimer();
    this.#updateHistory(audioId, { status: "error" });
  }

  /** True when the recording goes on to be turned into text. */
  async #finishRecording(audioId: string, recording: FinishedRecording): Promise<boolean> {
    if (recording.audio_time <= SHORTEST_RECORDING) {
      if (this.state.audioId === audioId) {
        this.resetState();
        this.webSocketService.resetState();
      }
      voiceHistoryService.deleteHistoryByAudioId(audioId).catch(logFailure);
      return false;
    }
    this.#updateHistory(audioId, { duration: recording.audio_time });
    // It may have failed or been cancelled while the recorder was finishing.
    const isProcessing = () => this.state.audioId === audioId && this.state.status === PROCESSING;
    if (!isProcessing()) return false;
    this.startRefiningTimer();
    const isComplete = await this.chunkHandler.sendAudioChunks();
    if (!isProcessing()) return false;

    const socket = this.webSocketService;
    if (!isComplete) socket.resetState();
    if (socket.sessionId !== audioId) {
      this.startEnableHttpTimer(recording, 0);
      return true;
    }
    const isLagging = socket.sendingAudioChunksCount > MOST_CLIPS_UNDER_WAY;
    this.startEnableHttpTimer(recording, isLagging ? 0 : FALLBACK_TIME);
    socket.sendMessage(audioId, endMessageOf(this.state, recording));
    return true;
  }

  /** After the recorder's end, and after its last words have been sent: they do not wait for it. */
  #tidyUp(clips: string): void {
    this.chunkHandler.clearAudioChunks(clips).catch(logFailure);
    if (isKeyboardApp()) this.closeMicrophone();
  }

  /** How long the microphone kept the user waiting, as far as it can be told. */
  getAudioStartupLatencyFields(native: Partial<AudioRecordingStopResult>) {
    return audioStartupLatency(this.state, native);
  }

  async cancelRecording(): Promise<true> {
    this.#log("cancelRecording");
    const { audioId, status } = this.state;
    if (!audioId) {
      if (!this.#voidStart()) return true;
      this.clearTimers();
      this.resetState({ status: IDLE });
      this.webSocketService.resetState();
      return true;
    }
    if (status === SUCCESS || status === ERROR) return true;
    this.clearTimers();
    this.resetState({ status: IDLE });
    this.webSocketService.resetState();
    this.#updateHistory(audioId, { status: "dismissed" });
    if (status === RECORDING) await this.#endRecorder(audioId);
    return true;
  }

  /** Sends the last recording again, whole. */
  async retryProcessing(): Promise<void> {
    this.#log("retryProcessing");
    const { audioId, status, sessionMode } = this.state;
    if (!audioId || (status !== IDLE && status !== ERROR)) return;
    this.clearTimers();
    this.resetState({ status: PROCESSING, audioId, sessionMode });
    this.webSocketService.resetState();
    this.startEnableHttpTimer({ oggFilePath: "", wavFilePath: "" }, 0);
  }

  // Timers

  /** Stops everything that runs on a clock. */
  clearTimers(): void {
    clearTimeout(this.#refiningTimer);
    clearTimeout(this.#resetStateTimer);
    clearTimeout(this.#enableHttpTimer);
    this.#refiningTimer = undefined;
    this.#resetStateTimer = undefined;
    this.#enableHttpTimer = undefined;
    this.timeLimiter.stopLimit();
    this.chunkHandler.stopHandle();
  }

  startRefiningTimer(): void {
    clearTimeout(this.#refiningTimer);
    const { audioId } = this.state;
    this.#refiningTimer = setTimeout(() => {
      this.#log("refining timeout");
      const message = t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
      this.resetState({
        status: ERROR,
        audioId,
        sessionMode: this.state.sessionMode,
        errorType: PROCESSING_TIMEOUT,
        errorDetails: { code: -1, message, retryable: true },
      });
      this.webSocketService.resetState();
      this.clearTimers();
      if (audioId) this.#updateHistory(audioId, { status: "error" });
    }, REFINING_TIME);
  }

  startResetStateTimer(): void {
    clearTimeout(this.#resetStateTimer);
    this.#resetStateTimer = setTimeout(() => {
      this.resetState({ status: IDLE });
      this.webSocketService.resetState();
    }, OUTCOME_TIME);
  }

  /** Uploads the whole recording after the delay, unless the socket has been quicker. */
  startEnableHttpTimer(files: RecordingFiles, delay = FALLBACK_TIME): void {
    clearTimeout(this.#enableHttpTimer);
    const { audioId, userOverTime } = this.state;
    if (!audioId) return;
    this.#enableHttpTimer = setTimeout(() => {
      this.#enableHttpTimer = undefined;
      this.#upload(audioId, files, delay, userOverTime).catch(logFailure);
    }, delay);
  }

  async #upload(audioId: string, files: RecordingFiles, delay: number, userOverTime?: number) {
    if (this.state.audioId !== audioId) return;
    const number = ++this.#uploads;
    const item = await voiceHistoryService.getHistoryByAudioId(audioId).catch((error) => {
      logFailure(error);
      return null;
    });
    const result = await voiceRetryService.retryByHistoryItem(item, {
      oggFilePath: files.oggFilePath,
      wavFilePath: files.wavFilePath,
      updateHistory: false,
      buildFormData(form) {
        if (userOverTime) form.append("user_over_time", String(userOverTime));
        return form;
      },
    });
    if (this.state.audioId !== audioId) return;
    if (result.success) {
      // After a failure, too: the history keeps the text.
      this.handleRefineSuccess(audioId, result.refinedText ?? "", { debug: result.debug });
      return;
    }
    // The user may have asked again meanwhile: then the next one's end counts.
    if (this.state.status !== PROCESSING || number !== this.#uploads) return;
    const socket = this.webSocketService;
    // The socket may still deliver.
    if (delay > 0 && socket.sessionId && socket.isConnected()) return;
    const { errorType, errorDetails, importantNotification } = result;
    const message = networkInfoService.isNetworkConnected
      ? errorDetails?.message || t(ERROR_MESSAGES.TRANSCRIPT_FAILED)
      : t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
    this.handleRefineError(audioId, errorType ?? UNKNOWN_ERROR, errorDetails?.code || -1, message);
    if (importantNotification) this.handleImportantNotification(importantNotification);
  }

  // What comes from outside

  readonly handleWebSocketReceiveMessage = (message: ServerVoiceMessage): void => {
    this.emit("onWebSocketReceiveMessage", message);
    const result =
      message.refine_completed ??
      message.refine_selected_text ??
      message.audio_processing_completed;
    if (result) this.handleRefineSuccess(result.audio_id, result.refined_text);

    const failure =
      message.error ??
      message.transcription_error ??
      message.refine_error ??
      message.refine_selected_text_error ??
      message.audio_processing_error;
    const { audioId = "", userOverTime } = this.state;
    if (failure && (!failure.audio_id || failure.audio_id === audioId)) {
      const code = failure.code || TalvoranWebSocketServerErrorCodeEnum.UNKNOWN_ERROR;
      const text = failure.detail || t(ERROR_MESSAGES.TRANSCRIPT_FAILED);
      this.handleRefineError(audioId, WEBSOCKET_ERROR, code, text);
    }

    if (message.process_mode && audioId && userOverTime) {
      const isSearching = message.process_mode.web_access === true;
      const { SEARCHING, THINKING } = VoiceProcessModeEnum;
      this.handleProcessMode(audioId, isSearching ? SEARCHING : THINKING);
    }

    const clips = message.received_audio_chunk_count;
    if (clips && audioId && userOverTime) this.#handleLastClip(clips.index, userOverTime);

    const { debug_info } = message;
    if (debug_info) this.#updateHistory(debug_info.audio_id, { debug_info });
  };

  /** The server has everything, soon after the stop: the text will come by the socket. */
  #handleLastClip(index: number | undefined, userOverTime: number): void {
    const receivedLastChunkTime = Date.now();
    if (index !== this.chunkHandler.state.audioSentFiles.length) return;
    if (receivedLastChunkTime - userOverTime > FALLBACK_TIME) return;
    clearTimeout(this.#enableHttpTimer);
    this.#enableHttpTimer = undefined;
    this.#log("clear http fallback", { userOverTime, receivedLastChunkTime });
  }

  readonly handleWebSocketError = (error: WebSocketErrorInfo): void => {
    this.webSocketService.resetState();
    const { audioId, status } = this.state;
    if (!audioId) return;
    // The recording goes on, and is uploaded at its stop.
    if (status !== PROCESSING && !error.needStop) return;
    const { UNKNOWN_ERROR: NO_SERVER_CODE } = TalvoranWebSocketServerErrorCodeEnum;
    const failed = t(ERROR_MESSAGES.TRANSCRIPT_FAILED);
    if (error.serverCode && error.serverCode !== NO_SERVER_CODE) {
      const text = error.detail || failed;
      this.handleRefineError(audioId, WEBSOCKET_ERROR, error.serverCode, text);
    } else if (POOR_CONNECTION_CLOSE_CODES.includes(error.eventCode)) {
      const text = t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
      this.handleRefineError(audioId, WEBSOCKET_ERROR, -1, text);
    } else {
      this.handleRefineError(audioId, WEBSOCKET_ERROR, error.eventCode, failed);
    }
  };

  readonly handleWebSocketLog = (type: string, content: unknown): void => {
    debugFileService.saveLog({ type, content });
  };

  /** Another app or a call may take the microphone; what was recorded until then counts. */
  readonly handleAudioException = async ({ params }: AudioExceptionEvent): Promise<void> => {
    const { audioId, status } = this.state;
    if (!audioId || status !== RECORDING) return;
    const { code, data } = params;
    const clips = this.chunkHandler.state.audioClipsPath;
    const length = Number.parseFloat(String(data?.audio_time));
    if (data?.timestamp && length) {
      this.clearTimers();
      this.setState({
        status: PROCESSING,
        audioRipplesData: [],
        userOverTime: Date.now(),
        errorType: AUDIO_FAILED,
        errorDetails: { code: -1, message: audioExceptionMessages(code) },
      });
      await this.#finishRecording(audioId, { ...data, audio_time: length });
    } else if (params.status === "idle") {
      this.#failRecorder(audioId, code);
    } else {
      return;
    }
    this.#tidyUp(clips);
  };

  readonly handleAudioSilenceDetected = (): void => {
    const { audioId, sessionMode, status } = this.state;
    if (!audioId || (status !== RECORDING && status !== PROCESSING)) return;
    const message = t(ERROR_MESSAGES.AUDIO_SILENCE_DETECTED);
    this.resetState({
      status: ERROR,
      audioId,
      sessionMode,
      errorType: AUDIO_FAILED,
      errorDetails: { code: -1, message },
    });
    this.webSocketService.resetState();
    this.clearTimers();
    this.startResetStateTimer();
    if (status === RECORDING) this.#endRecorder(audioId).catch(logFailure);
    this.#updateHistory(audioId, { status: null });
  };

  readonly handleAudioRipplesData = (audioRipplesData: number[]): void => {
    this.setState({ audioRipplesData });
  };

  handleProcessMode(audioId: string, processMode: VoiceProcessModeEnum): void {
    const isCurrent = this.state.audioId === audioId && this.state.status === PROCESSING;
    if (isCurrent) this.setState({ audioId, processMode });
  }

  handleRefineSuccess(audioId: string, text: string, debugInfo?: Record<string, unknown>): void {
    const { status, sessionMode, processMode } = this.state;
    if (!audioId || this.state.audioId !== audioId || status === SUCCESS) return;
    const isRewrite = sessionMode === VoiceSessionModeEnum.COMMAND;
    const refinedText = isRewrite ? cleanMarkdownText(text) : text;
    const row = {
      status: "transcript",
      refined_text: refinedText,
      ...(debugInfo && { debug_info: debugInfo }),
    } as const;
    if (status !== ERROR) {
      this.resetState({ status: SUCCESS, audioId, sessionMode, processMode, refinedText });
      this.webSocketService.resetState();
      this.clearTimers();
      this.startResetStateTimer();
      if (status === RECORDING) this.#endRecorder(audioId).catch(logFailure);
    }
    this.#updateHistory(audioId, row);
  }

  handleRefineError(
    audioId: string,
    errorType: VoiceRecorderErrorTypeEnum,
    code: number,
    message: string,
  ): void {
    const { status, sessionMode } = this.state;
    this.webSocketService.resetState();
    if (!audioId || this.state.audioId !== audioId || status === IDLE || status === SUCCESS) return;
    const retryable = RETRYABLE_VOICE_ERROR_TYPES.has(errorType);
    this.resetState({
      status: ERROR,
      audioId,
      sessionMode,
      errorType,
      errorDetails: { code, message, retryable },
    });
    this.clearTimers();
    if (!retryable) this.startResetStateTimer();
    if (status === RECORDING) this.#endRecorder(audioId).catch(logFailure);
    // After the first failure the text may have reached the history all the same.
    if (status !== ERROR) this.#updateHistory(audioId, { status: "error" });
  }

  /** The dictation has its outcome while the microphone still runs. */
  async #endRecorder(audioId: string): Promise<void> {
    const clips = this.chunkHandler.state.audioClipsPath;
    const { data } = await microphoneRecorderService.cancelRecording();
    this.#updateHistory(audioId, { duration: data.audio_time });
    this.#tidyUp(clips);
  }

  readonly handleImportantNotification = (notification: ImportantNotification): void => {
    const part = parseImportantNotification(notification);
    // Nobody would see why the dictation ended.
    if (!part?.display) return;
    if (part.behavior?.interruptSession) this.cancelRecording();
    this.emit("onImportantNotification", notification);
  };

  readonly handleStateChange = (state: VoiceRecorderStateRecord): void => {
    this.emit("onStateChange", state);
  };

  #updateHistory(
    audioId: string,
    change: Parameters<typeof voiceHistoryService.updateHistoryByAudioId>[1],
  ): void {
    const isOver = change.status === "transcript" || change.status === "dismissed";
    if (audioId === this.#secretAudioId && isOver) {
      voiceHistoryService.deleteHistoryByAudioId(audioId).catch(logFailure);
      return;
    }
    voiceHistoryService.updateHistoryByAudioId(audioId, change).catch(logFailure);
  }

  #log(step: string, content: unknown = this.state): void {
    debugFileService.saveLog({ type: `VoiceRecorderService: ${step}`, content });
  }
}

const logFailure = (error: unknown) => console.error("[VoiceRecorderService]", error);

export const voiceRecorderService = new VoiceRecorderService();
