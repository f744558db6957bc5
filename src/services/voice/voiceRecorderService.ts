import { isKeyboardApp } from "../../foundation/appConstants";
import { IS_TALVORAN_DEBUG, TIME_UNITS } from "../../foundation/configConstants";
import { EventEmitter, type Subscription } from "../../foundation/EventEmitter";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import type {
  AudioExceptionEvent,
  AudioRecordingFiles,
  AudioRecordingStartResult,
  AudioRecordingStopResult,
} from "../../foundation/native/QVAudioRecorderModule";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import type { AuthInfo } from "../../foundation/native/stored/UserInfo";
import {
  type VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderPolicyEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { VOICE_SOCKET_PATH } from "../../foundation/protocol";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { withRetries } from "../../foundation/tasks/withRetries";
import { cleanMarkdownText } from "../../foundation/text/cleanMarkdownText";
import { parseImportantNotification } from "../../foundation/text/parseImportantNotification";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { t } from "../../i18n/i18n";
import { microphoneRecorderService } from "../audio/microphoneRecorderService";
import { createAuthGuard, getCurrentAuth, onAuthChange } from "../auth/authChanges";
import { readUserInfo } from "../auth/userInfo";
import { DEBUG_FILE_NAMES, debugFileService } from "../debugLog/debugFileService";
import type { VoiceHistoryValues } from "../history/VoiceHistoryModel";
import { voiceHistoryService } from "../history/voiceHistoryService";
import { audioContextService } from "./audioContextService";
import {
  beginDictation,
  type Dictation,
  type DictationChange,
  type DictationEvent,
  dispatchDictation,
  type FinalDictationEvent,
  getFinalTransition,
  NO_DICTATION,
  useDictation,
} from "./dictation";
import {
  isPasswordField,
  PASSWORD_KEYBOARD_TYPE,
  readKeyboardInputContext,
} from "./keyboardInputContext";
import { RETRYABLE_VOICE_ERROR_TYPES } from "./retryableErrors";
import { RecorderMonitor } from "./session/RecorderMonitor";
import { Recording, type RecordingResult } from "./session/Recording";
import {
  createEndMessage,
  createModeMessage,
  createStartMessage,
  createStartupLatencyFields,
  updateQueuedMessages,
} from "./session/recordingMessages";
import {
  findStartError,
  loadRecordingSetup,
  type RecordingSetup,
  type RecordingStartError,
} from "./session/recordingSetup";
import { ServerMessageHandler } from "./session/ServerMessageHandler";
import {
  type RecordingToUpload,
  UPLOAD_FALLBACK_DELAY_MS,
  UploadFallback,
} from "./session/UploadFallback";
import {
  TalvoranWebSocketService,
  type WebSocketErrorInfo,
} from "./socket/TalvoranWebSocketService";
import type { ServerVoiceMessage } from "./socket/voiceMessages";
import { VoiceRecorderChunkHandler } from "./VoiceRecorderChunkHandler";
import { VoiceRecorderTimeLimiter } from "./VoiceRecorderTimeLimiter";
import { publishOutcomeAfter, waitForHistoryRow } from "./voiceRecorderStore";

const { STARTING, RECORDING, PROCESSING, ERROR } = VoiceRecorderStatusEnum;
const { AUDIO_FAILED, PROCESSING_TIMEOUT, RECORDING_LIMIT, UNKNOWN_ERROR } =
  VoiceRecorderErrorTypeEnum;

const MAX_RECORDING_DURATION_MS = 9 * TIME_UNITS.MINUTE;
const LIMIT_WARNING_DELAY_MS = (IS_TALVORAN_DEBUG ? 1 : 8) * TIME_UNITS.MINUTE;
/** How long the refined text is awaited after the stop. */
const REFINING_TIMEOUT_MS = 20 * TIME_UNITS.SECOND;
/** How long an outcome stays before the session is idle again. */
const AUTO_RESET_DELAY_MS = 3 * TIME_UNITS.SECOND;
/** With more clips than this unacknowledged at the stop, the socket lags behind. */
const MAX_UNACKNOWLEDGED_CLIPS = 3;

type Timer = ReturnType<typeof setTimeout>;

interface VoiceRecorderEvents {
  onImportantNotification: [notification: ImportantNotification];
  onWebSocketReceiveMessage: [message: ServerVoiceMessage];
}

/**
 * Runs a dictation: opens the microphone, sends the clips over the socket and receives the
 * refined text. Where the socket fails, the whole recording is uploaded. The sections follow a
 * dictation from its start to its text. Its state is in dictation.ts: work for another `audioId`
 * than the one there is stale, and changes nothing.
 */
export class VoiceRecorderService extends EventEmitter<VoiceRecorderEvents> {
  readonly webSocketService = new TalvoranWebSocketService({ apiPath: VOICE_SOCKET_PATH });
  readonly timeLimiter = new VoiceRecorderTimeLimiter({
    limitTime: MAX_RECORDING_DURATION_MS,
    warnTime: LIMIT_WARNING_DELAY_MS,
    onTimeLimit: () => fireAndForget(this.stopRecording(true)),
    onTimeWarning: () =>
      this.#dispatch("recordingUpdated", {
        shouldShowWarning: true,
        // Told anew: the clock may have been set since the start.
        recordingDeadlineTime: Date.now() + MAX_RECORDING_DURATION_MS - LIMIT_WARNING_DELAY_MS,
      }),
  });
  readonly chunkHandler = new VoiceRecorderChunkHandler(this, this.webSocketService);
  readonly #uploadFallback = new UploadFallback(this);
  readonly #serverMessageHandler = new ServerMessageHandler(this, this.#uploadFallback);
  readonly #recorderMonitor = new RecorderMonitor(() => fireAndForget(this.#finishRecording()));

  #subscriptions: Subscription[] = [];
  #refiningTimer?: Timer;
  #resetStateTimer?: Timer;
  /** The last dictation whose start has begun: the controls ask for one before they know where it will go. */
  #lastStartedAudioId = "";
  /** The last one, until the next begins. */
  #recording: Recording | null = null;
  /** The names of those that were said into a password field. */
  readonly #passwordAudioIds: string[] = [];
  /** The last start with all that it had to take back. */
  #pendingStart: Promise<unknown> = Promise.resolve();

  /** This app's own dictation. */
  get state(): Dictation {
    const dictation = useDictation.getState();
    return dictation.isRemote ? NO_DICTATION : dictation;
  }

  // Start

  /** The microphone takes longest: it opens while a start is still being decided on. */
  async openMicrophone(): Promise<void> {
    if (this.state.status === STARTING) await microphoneRecorderService.openInAdvance();
  }

  /** False when the start is refused or given up, or when there is a recording already. */
  async startRecording(): Promise<false | undefined> {
    const { audioId, status } = this.state;
    if (status === RECORDING || (status === STARTING && audioId === this.#lastStartedAudioId))
      return false;
    this.#log("startRecording");
    // Its text would find nobody any more; in the history it can be sent again.
    if (status === PROCESSING) this.#endDictation("superseded");
    this.clearTimers();
    this.webSocketService.resetState();

    const id = status === STARTING ? audioId : beginDictation();
    if (!id) return false;
    this.webSocketService.replaceIdleConnection();
    this.#lastStartedAudioId = id;
    const startPromise = this.#performStart(id, this.#pendingStart).finally(() =>
      this.#closeKeyboardMicrophone(),
    );
    this.#pendingStart = startPromise.catch(() => {});
    return startPromise;
  }

  async #performStart(id: string, previousStart: Promise<unknown>): Promise<false | undefined> {
    const isStillStarting = () => this.state.audioId === id && this.state.status === STARTING;
    // One that was given up may still be closing the microphone.
    await previousStart;
    if (!isStillStarting()) return false;
    // Everything is asked for while the microphone opens: the user speaks already.
    const [nativeResult, startError, setup] = await Promise.all([
      microphoneRecorderService.startRecording(),
      findStartError(),
      loadRecordingSetup().catch(() => null),
    ]);
    if (isStillStarting()) {
      if (nativeResult.success && !startError && setup && !isRecordingDisabled(setup)) {
        this.#setUpRecording(id, nativeResult.data, setup);
        return undefined;
      }
      // Whoever taps again now begins anew, while this one still takes back what it has begun.
      const { code, success } = nativeResult;
      if (startError) this.#handleStartError(startError);
      else if (!success) {
        this.#handleStartError({
          errorType: AUDIO_FAILED,
          code,
          message: audioExceptionMessages(code),
        });
      } else if (setup) this.#endDictation("discarded");
      else
        this.#handleStartError({
          errorType: UNKNOWN_ERROR,
          message: t(ERROR_MESSAGES.TRANSCRIPT_FAILED),
        });
    }
    if (nativeResult.success) await this.#discardStartedRecording(nativeResult.data);
    return false;
  }

  #handleStartError({ errorType, code = -1, message, log }: RecordingStartError): void {
    this.#endDictation("startFailed", { errorType, errorDetails: { code, message } });
    if (log) this.#log(`start recording failed: ${log[0]}`, log[1]);
  }

  /** A recording that nobody wants any more leaves no file. */
  async #discardStartedRecording(files: AudioRecordingFiles): Promise<void> {
    await microphoneRecorderService.cancelRecording();
    await microphoneRecorderService.clearAudioCache(files.oggFilePath);
  }

  /** In one go, so that nothing of the recording is sent ahead of its start. */
  #setUpRecording(
    audioId: string,
    startResult: AudioRecordingStartResult,
    setup: RecordingSetup,
  ): void {
    const { context, settings } = setup;
    const { sessionMode = context.voiceSessionMode ?? VoiceSessionModeEnum.TRANSCRIPT } =
      this.state;
    // What the phone has stored may be the field before: its disk may be full.
    const { field = context } = this.state;
    const socket = this.webSocketService;
    dispatchDictation("recordingStarted", audioId, {
      sessionMode,
      field,
      startRecordingTime: startResult.timestamp,
      recordingDeadlineTime: Date.now() + MAX_RECORDING_DURATION_MS,
      inputDevice: startResult.input_device,
      outputDevice: startResult.output_device,
    });
    const recording = new Recording(audioId, startResult, isPasswordField(field));
    this.#recording = recording;
    if (recording.isPassword) this.#passwordAudioIds.push(audioId);
    socket.updateSessionId(audioId);
    socket.setMessageSendEnabled(context.voiceRecorderPolicy !== VoiceRecorderPolicyEnum.OFFLINE);
    const startMessage = createStartMessage(audioId, startResult, setup);
    socket.sendMessage(audioId, startMessage);
    const isOpus = settings.enableAudioChunkOpus;
    this.chunkHandler.startHandle(isOpus ? startResult.oggClipsPath : startResult.wavClipsPath);
    this.timeLimiter.startLimit();
    socket.setMaxAudioChunkQueueSize(settings.websocketMaxQueueSize);
    const modeMessage = createModeMessage(audioId, sessionMode, setup);
    socket.sendMessage(audioId, modeMessage);
    const path = isOpus ? startResult.oggFilePath : startResult.wavFilePath;
    fireAndForget(recording.addHistoryRow(startMessage, path, sessionMode, modeMessage.parameters));
    this.#recorderMonitor.start();
  }

  // Recording

  readonly handleAudioRipplesData = (audioRipplesData: number[]): void => {
    this.#recorderMonitor.handleLevels();
    this.#dispatch("recordingUpdated", { audioRipplesData });
  };

  readonly handleAudioSilenceDetected = (): void => {
    const message = t(ERROR_MESSAGES.AUDIO_SILENCE_DETECTED);
    this.#endDictation("silenceDetected", {
      errorType: AUDIO_FAILED,
      errorDetails: { code: -1, message },
    });
  };

  /** Another app or a call may take the microphone; what was recorded until then counts. */
  readonly handleAudioException = async ({ params }: AudioExceptionEvent): Promise<void> => {
    if (params.data || params.status === "idle") await this.#finishRecording();
  };

  /** The field that the dictation is for has become a password field: nothing of it may be kept. */
  handlePasswordField(): void {
    const { audioId, field = {} } = this.state;
    if (!audioId || isPasswordField(field)) return;
    this.#dispatch("passwordFieldDetected", {
      field: { ...field, keyboardType: PASSWORD_KEYBOARD_TYPE },
    });
    this.#passwordAudioIds.push(audioId);
    fireAndForget(debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG));
    if (this.#recording?.audioId === audioId) fireAndForget(this.#recording.markAsPassword());
  }

  // Stop

  /** True when the recording goes on to be turned into text. */
  async stopRecording(isTimeLimit = false): Promise<boolean> {
    this.#log("stopRecording");
    if (this.state.status === STARTING) {
      this.#endDictation("discarded");
      this.#closeKeyboardMicrophone();
      return false;
    }
    if (!isTimeLimit) return this.#finishRecording();
    const message = t(ERROR_MESSAGES.RECORDING_ENDED);
    return this.#finishRecording({
      errorType: RECORDING_LIMIT,
      errorDetails: { code: -1, message },
    });
  }

  /**
   * Ends the recording for whatever reason, and sees to its text. What was
   * recorded counts, however the recorder has come to its end.
   */
  async #finishRecording(endReason: DictationChange = {}): Promise<boolean> {
    const recording = this.#recording;
    const change = { audioRipplesData: [], userOverTime: Date.now(), ...endReason };
    // The user's stop, the time limit's and the phone's may meet: the recording ends once.
    if (!recording || !this.#dispatch("recordingStopped", change)) return false;
    this.clearTimers();
    const result = await recording.end();
    fireAndForget(recording.saveHistoryRow());
    // It may have failed or been cancelled while the recorder was finishing.
    const shouldProcess = !result.isTooShort && this.#isProcessing(recording);
    if (shouldProcess) await this.#sendRemainingAudio(recording, result);
    fireAndForget(this.#cleanUpRecording(recording));
    return shouldProcess;
  }

  #isProcessing({ audioId }: Recording): boolean {
    return this.state.audioId === audioId && this.state.status === PROCESSING;
  }

  async #sendRemainingAudio(recording: Recording, result: RecordingResult): Promise<void> {
    if (result.errorCode !== undefined)
      this.#dispatch("processingUpdated", getInterruptionReason(result));
    this.startRefiningTimer();
    const isAllSent = await this.chunkHandler.sendAudioChunks();
    if (!this.#isProcessing(recording)) return;

    const socket = this.webSocketService;
    if (!isAllSent || !result.isComplete) socket.resetState();
    if (socket.sessionId !== recording.audioId) {
      this.startEnableHttpTimer(result, 0);
      return;
    }
    const isSocketLagging = socket.sendingAudioChunksCount > MAX_UNACKNOWLEDGED_CLIPS;
    this.startEnableHttpTimer(result, isSocketLagging ? 0 : UPLOAD_FALLBACK_DELAY_MS);
    socket.sendMessage(recording.audioId, createEndMessage(this.state, result));
  }

  /** After the recorder's end, and after its last words have been sent: they do not wait for it. */
  async #cleanUpRecording(recording: Recording): Promise<void> {
    const result = await recording.end();
    // There is nothing that could be sent, whatever the screens show by now.
    if (result.isTooShort && this.state.audioId === recording.audioId) {
      const { status, errorType, errorDetails } = this.state;
      if (status === ERROR)
        this.#endDictation("failedWithoutRecording", { errorType, errorDetails });
      else if (result.errorCode === undefined) this.#endDictation("discarded");
      else this.#endDictation("recordingFailed", getInterruptionReason(result));
    }
    fireAndForget(this.chunkHandler.clearAudioChunks(recording.files.oggClipsPath));
    this.#closeKeyboardMicrophone();
  }

  // Text

  /** Uploads the whole recording after the delay, unless the socket has been quicker. */
  startEnableHttpTimer(recording: RecordingToUpload, delay = UPLOAD_FALLBACK_DELAY_MS): void {
    this.#uploadFallback.schedule(recording, delay);
  }

  startRefiningTimer(): void {
    clearTimeout(this.#refiningTimer);
    this.#refiningTimer = setTimeout(() => {
      this.#log("refining timeout");
      this.webSocketService.replaceDeadConnection(this.state.audioId);
      const message = t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
      this.#failDictation(PROCESSING_TIMEOUT, -1, message);
    }, REFINING_TIMEOUT_MS);
  }

  readonly handleWebSocketReceiveMessage = (message: ServerVoiceMessage): void => {
    this.emit("onWebSocketReceiveMessage", message);
    this.#serverMessageHandler.handleMessage(message);
    const { debug_info } = message;
    if (debug_info) this.#updateHistoryRow(debug_info.audio_id, { debug_info });
  };

  handleProcessMode(audioId: string, processMode: VoiceProcessModeEnum): void {
    dispatchDictation("processingUpdated", audioId, { processMode });
  }

  handleRefineSuccess(audioId: string, text: string, debugInfo?: Record<string, unknown>): void {
    if (!audioId) return;
    this.#uploadFallback.cancelUpload(audioId);
    const { sessionMode, processMode, refinedText: currentText } = this.state;
    const refinedText = cleanResponseText(sessionMode, text);
    const debugValues = debugInfo && { debug_info: debugInfo };
    const isCurrentDictation = this.state.audioId === audioId;
    const historyValues = { refined_text: refinedText, ...debugValues };
    if (
      isCurrentDictation &&
      this.#endDictation("textReceived", { processMode, refinedText }, historyValues)
    )
      return;
    // The user has been told of a failure. "Retry" brings what was there first.
    publishOutcomeAfter(this.#saveLateText(audioId, text, debugValues));
    dispatchDictation("lateTextReceived", audioId, { refinedText: currentText || refinedText });
  }

  /** Nobody waits for it any more but the history, unless somebody has cancelled it. */
  async #saveLateText(
    audioId: string,
    text: string,
    debugValues?: VoiceHistoryValues,
  ): Promise<void> {
    await waitForHistoryRow();
    const row = await voiceHistoryService.getHistoryByAudioId(audioId);
    if (!row || row.status === "transcript" || row.status === "dismissed") return;
    const refined_text = cleanResponseText(row.mode, text);
    const historyValues: VoiceHistoryValues = {
      status: "transcript",
      refined_text,
      ...debugValues,
    };
    if (this.#recording?.audioId === audioId) await this.#saveHistoryRow(historyValues);
    else await voiceHistoryService.updateHistoryByAudioId(audioId, historyValues);
  }

  /** The text is there, and the user may have it written where the caret stands by then. */
  handleInsertionFailure(audioId: string, refinedText: string): void {
    if (this.state.audioId !== audioId) return;
    const message = t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    const errorDetails = { code: -1, message, retryable: true };
    this.#endDictation("insertionFailed", { refinedText, errorType: UNKNOWN_ERROR, errorDetails });
  }

  // Failure and retry

  readonly handleWebSocketError = (error: WebSocketErrorInfo): void =>
    this.#serverMessageHandler.handleError(error);

  handleRefineError(
    audioId: string,
    errorType: VoiceRecorderErrorTypeEnum,
    code: number,
    message: string,
  ): void {
    this.webSocketService.resetState();
    if (audioId && this.state.audioId === audioId) this.#failDictation(errorType, code, message);
  }

  #failDictation(errorType: VoiceRecorderErrorTypeEnum, code: number, message: string): void {
    const retryable = RETRYABLE_VOICE_ERROR_TYPES.has(errorType);
    const errorDetails = { code, message, retryable };
    this.#endDictation(retryable ? "failed" : "failedPermanently", { errorType, errorDetails });
  }

  /** Sends the last recording again, whole, unless its text is there and no field has taken it. */
  async retryProcessing(): Promise<void> {
    this.#log("retryProcessing");
    const { refinedText } = this.state;
    if (refinedText) {
      this.#endDictation("insertionRetried", { refinedText });
      return;
    }
    if (!this.#dispatch("retried")) return;
    this.clearTimers();
    this.webSocketService.resetState();
    this.startEnableHttpTimer({ oggFilePath: "", wavFilePath: "" }, 0);
  }

  // Cancel

  async cancelRecording(): Promise<true> {
    this.#log("cancelRecording");
    this.#endDictation(this.state.status === STARTING ? "discarded" : "cancelled");
    // Until then the microphone is its own.
    await Promise.all([this.#pendingStart, this.#recording?.end()]);
    return true;
  }

  /** The keyboard goes: nobody may be heard unseen, nor a text land in whatever field comes next. */
  async abandonDictation(): Promise<void> {
    const recording = this.#recording;
    const hasRecording = this.state.status === RECORDING || this.state.status === PROCESSING;
    this.#endDictation("discarded");
    this.#recording = null;
    if (recording && (hasRecording || recording.isPassword))
      publishOutcomeAfter(this.#saveAbandonedRecording(recording));
    await Promise.all([this.#pendingStart, recording?.end()]);
    await this.closeMicrophone();
    await voiceHistoryService.flushLastHistory();
  }

  async #saveAbandonedRecording(recording: Recording): Promise<void> {
    const status = await recording.saveAbandoned();
    if (status === "dismissed") this.#uploadFallback.cancelUpload(recording.audioId);
  }

  readonly handleImportantNotification = (notification: ImportantNotification): void => {
    const content = parseImportantNotification(notification);
    // Nobody would see why the dictation ended.
    if (!content?.display) return;
    if (content.behavior?.interruptSession) fireAndForget(this.cancelRecording());
    this.emit("onImportantNotification", notification);
  };

  // What all endings share

  /** Puts everything of the dictation to rest. The table says what is left of it. */
  #endDictation(
    event: FinalDictationEvent,
    change: DictationChange = {},
    historyValues: VoiceHistoryValues = {},
  ): boolean {
    const { audioId, status: previousStatus } = this.state;
    const { autoResets, historyStatus } = getFinalTransition(event);
    if (!this.#dispatch(event, change)) return false;
    const recording = this.#recording;
    this.clearTimers();
    this.webSocketService.resetState();
    if (historyStatus === "dismissed") this.#uploadFallback.cancelUpload(audioId);
    if (autoResets) this.startResetStateTimer();
    if (historyStatus !== undefined)
      publishOutcomeAfter(this.#saveHistoryRow({ ...historyValues, status: historyStatus }));
    // The outcome was there while the microphone still ran.
    if (previousStatus === RECORDING && recording) fireAndForget(this.#cleanUpRecording(recording));
    return true;
  }

  /** Stops everything that runs on a clock. */
  clearTimers(): void {
    clearTimeout(this.#refiningTimer);
    clearTimeout(this.#resetStateTimer);
    this.#refiningTimer = undefined;
    this.#resetStateTimer = undefined;
    this.#uploadFallback.cancelTimer();
    this.timeLimiter.stopLimit();
    this.chunkHandler.stopHandle();
    this.#recorderMonitor.stop();
  }

  startResetStateTimer(): void {
    clearTimeout(this.#resetStateTimer);
    this.#resetStateTimer = setTimeout(() => {
      this.#dispatch("reset");
      fireAndForget(voiceHistoryService.flushLastHistory());
    }, AUTO_RESET_DELAY_MS);
  }

  #dispatch(event: DictationEvent, change?: DictationChange): boolean {
    return dispatchDictation(event, this.state.audioId, change);
  }

  /** While the recording runs, or for one that is over. */
  #updateHistoryRow(audioId: string, change: VoiceHistoryValues): void {
    if (this.#passwordAudioIds.includes(audioId)) return;
    fireAndForget(voiceHistoryService.updateHistoryByAudioId(audioId, change));
  }

  async #saveHistoryRow(change?: VoiceHistoryValues): Promise<void> {
    await this.#recording?.saveHistoryRow(change);
  }

  // Deferred sending: the selected text of a rewrite may become known only after the start

  disableSending(): void {
    this.#log("disableSending");
    this.webSocketService.setMessageSendEnabled(false);
  }

  async enableSending(): Promise<void> {
    this.#log("enableSending");
    const { audioId } = this.state;
    const context = (await readKeyboardInputContext()) ?? {};
    const audioContext = await audioContextService.getAudioContext();
    if (audioId && this.state.audioId === audioId) {
      this.#updateHistoryRow(audioId, { audio_context: audioContext });
      const queue = this.webSocketService.getMessageQueue();
      updateQueuedMessages(queue, audioId, context, audioContext);
    }
    this.webSocketService.setMessageSendEnabled(true);
    fireAndForget(this.webSocketService.processMessageQueue());
  }

  // Lifecycle of the service

  initialize(): void {
    this.clearTimers();
    this.initListeners();
    fireAndForget(this.#connect());
  }

  async #connect(): Promise<void> {
    const isSameAuth = createAuthGuard();
    const auth = (await withRetries(readUserInfo))?.auth;
    // Whoever has left meanwhile must not speak again.
    if (isSameAuth()) this.#updateSocketAuth(auth);
    await this.webSocketService.connect();
  }

  #updateSocketAuth(auth?: AuthInfo | null): void {
    this.webSocketService.updateUserToken({
      userId: auth?.user_id ?? "",
      token: auth?.refresh_token ?? "",
    });
  }

  /** What the last person has said is in their history, and nowhere else. */
  async handleAuthChange(): Promise<void> {
    const cancellation = this.cancelRecording();
    this.#endDictation("discarded");
    this.#updateSocketAuth(getCurrentAuth());
    await cancellation;
  }

  /** With `shouldCloseSocket` false the connection outlives the listening. */
  destroy(shouldCloseSocket = true): void {
    if (this.state.status === STARTING) this.#endDictation("discarded");
    this.clearTimers();
    this.clearListeners();
    if (shouldCloseSocket) this.webSocketService.cleanup();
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
    await this.closeMicrophone();
  }

  /** Unless a newer recording has it by now, or is about to. */
  async closeMicrophone(): Promise<void> {
    await withRetries(async () => {
      const { status } = this.state;
      if (status === STARTING || status === RECORDING) return;
      await microphoneRecorderService.stopService();
    });
  }

  /** Only the main app keeps it open between recordings. */
  #closeKeyboardMicrophone(): void {
    if (isKeyboardApp()) fireAndForget(this.closeMicrophone());
  }

  // Logs

  /** Also the staff's log holds no password, however late the server answers. */
  readonly handleWebSocketLog = (type: string, content: unknown): void => {
    const isPassword = this.#passwordAudioIds.some((audioId) =>
      JSON.stringify(content).includes(audioId),
    );
    if (!isPassword) fireAndForget(debugFileService.saveLog({ type, content }));
  };

  #log(step: string, content?: unknown): void {
    const { field, refinedText, ...state } = this.state;
    fireAndForget(
      debugFileService.saveLog({
        type: `VoiceRecorderService: ${step}`,
        content: content ?? state,
      }),
    );
  }

  /** How long the microphone kept the user waiting, as far as it can be told. */
  getAudioStartupLatencyFields(stopResult: Partial<AudioRecordingStopResult>) {
    return createStartupLatencyFields(this.state, stopResult);
  }
}

/** A rewrite comes with signs for its look, which no field would show. */
const cleanResponseText = (mode: VoiceSessionModeEnum | null | undefined, text: string) =>
  mode === VoiceSessionModeEnum.COMMAND ? cleanMarkdownText(text) : text;

/** The text that was to be changed could not be read. */
const isRecordingDisabled = ({ context }: RecordingSetup) =>
  context.voiceRecorderPolicy === VoiceRecorderPolicyEnum.DISABLED;

/** What the user reads when the recording has not ended by their own hand. */
const getInterruptionReason = ({ errorCode = 0 }: RecordingResult): DictationChange => ({
  errorType: AUDIO_FAILED,
  errorDetails: { code: errorCode, message: audioExceptionMessages(errorCode) },
});

export const voiceRecorderService = new VoiceRecorderService();

onAuthChange(() => fireAndForget(voiceRecorderService.handleAuthChange()));
