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
import { startAccessibleTimeout } from "../../foundation/tasks/startAccessibleTimeout";
import { withRetries } from "../../foundation/tasks/withRetries";
import { cleanMarkdownText } from "../../foundation/text/cleanMarkdownText";
import { parseImportantNotification } from "../../foundation/text/parseImportantNotification";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { t } from "../../i18n/i18n";
import { microphoneRecorderService } from "../audio/microphoneRecorderService";
import { createSameAuthCheck, getCurrentAuth, onAuthChange } from "../auth/authChanges";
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
  addContextToQueuedMessages,
  createEndMessage,
  createModeMessage,
  createStartMessage,
  createStartupLatencyFields,
} from "./session/recordingMessages";
import {
  findRecordingStartError,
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
import { delayPublishingOutcomeUntil, waitUntilHistoryRowSaved } from "./voiceRecorderStore";

const { STARTING, RECORDING, PROCESSING, ERROR } = VoiceRecorderStatusEnum;
const { AUDIO_FAILED, PROCESSING_TIMEOUT, RECORDING_LIMIT, UNKNOWN_ERROR } =
  VoiceRecorderErrorTypeEnum;

const MAX_RECORDING_DURATION_MS = 9 * TIME_UNITS.MINUTE;
const LIMIT_WARNING_DELAY_MS = (IS_TALVORAN_DEBUG ? 1 : 8) * TIME_UNITS.MINUTE;
/** How long to wait for the transcript after the recording has stopped. */
const REFINING_TIMEOUT_MS = 20 * TIME_UNITS.SECOND;
/**
 * How long the result of a dictation is displayed before the status returns to idle. Errors with a
 * "Retry" button stay longer.
 */
const AUTO_RESET_DELAY_MS = 3 * TIME_UNITS.SECOND;
/**
 * If more clips than this are unacknowledged when the recording stops, the full recording is
 * uploaded immediately.
 */
const MAX_UNACKNOWLEDGED_CLIPS = 3;

type Timer = ReturnType<typeof setTimeout>;

interface VoiceRecorderEvents {
  onImportantNotification: [notification: ImportantNotification];
  onWebSocketReceiveMessage: [message: ServerVoiceMessage];
}

/**
 * Runs a dictation: opens the microphone, sends the clips over the WebSocket and receives the
 * transcript. If the WebSocket connection fails, the full recording is uploaded over HTTP. The
 * methods are in the order in which a dictation uses them.
 *
 * The state of the current dictation is in `dictation.ts`. Results for any other `audioId` are
 * stale and don't change this state.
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
        // Recalculate the deadline, because the clock may have been changed since the start.
        recordingDeadlineTime: Date.now() + MAX_RECORDING_DURATION_MS - LIMIT_WARNING_DELAY_MS,
      }),
  });
  readonly chunkHandler = new VoiceRecorderChunkHandler(this, this.webSocketService);
  readonly #uploadFallback = new UploadFallback(this);
  readonly #serverMessageHandler = new ServerMessageHandler(this, this.#uploadFallback);
  readonly #recorderMonitor = new RecorderMonitor(() => fireAndForget(this.#finishRecording()));

  #subscriptions: Subscription[] = [];
  #refiningTimer?: Timer;
  #cancelStateReset?: () => void;
  /**
   * The ID of the last dictation for which `startRecording` was called. The status alone doesn't
   * show whether the recorder is already being started, because the keyboard creates the dictation
   * earlier, when the user taps.
   */
  #lastStartedAudioId = "";
  /** The last recording, until the next one starts or the keyboard is hidden. */
  #recording: Recording | null = null;
  /** The audio IDs of all dictations into password fields. */
  readonly #passwordAudioIds: string[] = [];
  /** Resolves when the latest start has finished, including the clean-up if it failed. */
  #pendingStart: Promise<unknown> = Promise.resolve();

  /**
   * The state of this app's dictation. Idle while the other app (keyboard or main app) runs a
   * dictation.
   */
  get state(): Dictation {
    const dictation = useDictation.getState();
    return dictation.isRemote ? NO_DICTATION : dictation;
  }

  // Start

  /**
   * Opens the microphone while the keyboard is still preparing the dictation, because opening the
   * microphone takes longest.
   */
  async openMicrophone(): Promise<void> {
    if (this.state.status === STARTING) await microphoneRecorderService.openMicrophoneInAdvance();
  }

  /**
   * Starts a recording. Returns false if the start fails or is cancelled, or if a recording is
   * already running or being started.
   */
  async startRecording(): Promise<false | undefined> {
    const { audioId, status } = this.state;
    if (status === RECORDING || (status === STARTING && audioId === this.#lastStartedAudioId))
      return false;
    this.#log("startRecording");
    // End the previous dictation without waiting for its transcript. The user can retry the
    // dictation from the history.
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
    // Wait for the previous start. If it was cancelled, it may still be releasing the microphone.
    await previousStart;
    if (!isStillStarting()) return false;
    // Load everything else while the microphone opens, because the user is already speaking.
    const [nativeResult, startError, setup] = await Promise.all([
      microphoneRecorderService.startRecording(),
      findRecordingStartError(),
      loadRecordingSetup().catch(() => null),
    ]);
    if (isStillStarting()) {
      if (nativeResult.success && !startError && setup && !isRecordingDisabled(setup)) {
        this.#setUpRecording(id, nativeResult.data, setup);
        return undefined;
      }
      // End the dictation before the clean-up below, so that the user can start the next dictation
      // immediately.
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

  /** Stops a recording whose start failed or was cancelled, and deletes its files. */
  async #discardStartedRecording(files: AudioRecordingFiles): Promise<void> {
    await microphoneRecorderService.cancelRecording();
    await microphoneRecorderService.clearAudioCache(files.oggFilePath);
  }

  /**
   * Prepares everything for sending and monitoring a recording. Must be synchronous, so that no
   * clip is sent before the start message.
   */
  #setUpRecording(
    audioId: string,
    startResult: AudioRecordingStartResult,
    setup: RecordingSetup,
  ): void {
    const { context, settings } = setup;
    const { sessionMode = context.voiceSessionMode ?? VoiceSessionModeEnum.TRANSCRIPT } =
      this.state;
    // Prefer the text field in the dictation's state. The stored context may be stale, because it
    // can't be updated while the disk is full.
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
    this.#recorderMonitor.handleAudioLevels();
    this.#dispatch("recordingUpdated", { audioRipplesData });
  };

  readonly handleAudioSilenceDetected = (): void => {
    const message = t(ERROR_MESSAGES.AUDIO_SILENCE_DETECTED);
    this.#endDictation("silenceDetected", {
      errorType: AUDIO_FAILED,
      errorDetails: { code: -1, message },
    });
  };

  /**
   * Ends the recording when the recorder is interrupted, for example by a phone call. The audio
   * that was recorded until then is transcribed.
   */
  readonly handleAudioException = async ({ params }: AudioExceptionEvent): Promise<void> => {
    if (params.data || params.status === "idle") await this.#finishRecording();
  };

  /**
   * Removes the dictation from the history and the debug log. Called when its text field turns into
   * a password field.
   */
  handlePasswordField(): void {
    const { audioId, field = {} } = this.state;
    if (!audioId || isPasswordField(field)) return;
    this.#dispatch("passwordFieldDetected", {
      field: { ...field, keyboardType: PASSWORD_KEYBOARD_TYPE },
    });
    this.#passwordAudioIds.push(audioId);
    fireAndForget(debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG));
    if (this.#recording?.audioId === audioId)
      fireAndForget(this.#recording.markAsPasswordRecording());
  }

  // Stop

  /** Stops the recording. Returns true if the recording is going to be transcribed. */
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
   * Ends the recording and sends the remaining audio. Called when the user, the time limit or an
   * interruption has stopped the recording.
   */
  async #finishRecording(endReason: DictationChange = {}): Promise<boolean> {
    const recording = this.#recording;
    const change = { audioRipplesData: [], userOverTime: Date.now(), ...endReason };
    // The user, the time limit and an interruption may stop the recording at the same time. Only
    // the first stop counts.
    if (!recording || !this.#dispatch("recordingStopped", change)) return false;
    this.clearTimers();
    const result = await recording.stop();
    fireAndForget(recording.saveHistoryRow());
    // The dictation may have failed or been cancelled while the recorder was being stopped.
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
      this.#dispatch("processingUpdated", createInterruptionError(result));
    this.startRefiningTimer();
    const isAllSent = result.isComplete && (await this.chunkHandler.sendAudioChunks());
    if (!this.#isProcessing(recording)) return;

    const socket = this.webSocketService;
    if (!isAllSent) socket.resetState();
    if (socket.sessionId !== recording.audioId) {
      this.startEnableHttpTimer(result, 0);
      return;
    }
    const isSocketLagging = socket.sendingAudioChunksCount > MAX_UNACKNOWLEDGED_CLIPS;
    this.startEnableHttpTimer(result, isSocketLagging ? 0 : UPLOAD_FALLBACK_DELAY_MS);
    socket.sendMessage(recording.audioId, createEndMessage(this.state, result));
  }

  /**
   * Deletes the clips, releases the keyboard's microphone, and ends the dictation if its recording
   * is too short. After a normal stop, this runs only after the last clips have been sent, so that
   * it doesn't delay the transcript.
   */
  async #cleanUpRecording(recording: Recording): Promise<void> {
    const result = await recording.stop();
    // A recording that is too short can't be sent again, so "Retry" must not be offered.
    if (result.isTooShort && this.state.audioId === recording.audioId) {
      const { status, errorType, errorDetails } = this.state;
      if (status === ERROR)
        this.#endDictation("failedWithoutRecording", { errorType, errorDetails });
      else if (result.errorCode === undefined) this.#endDictation("discarded");
      else this.#endDictation("recordingFailed", createInterruptionError(result));
    }
    fireAndForget(this.chunkHandler.clearAudioChunks(recording.files.oggClipsPath));
    this.#closeKeyboardMicrophone();
  }

  // Transcript

  /**
   * Uploads the full recording after `delay` ms, unless the server has acknowledged all clips or
   * sent the transcript by then.
   */
  startEnableHttpTimer(recording: RecordingToUpload, delay = UPLOAD_FALLBACK_DELAY_MS): void {
    this.#uploadFallback.scheduleUpload(recording, delay);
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
    // The dictation has already ended. Save the late transcript in the history. If an error is
    // displayed, also keep the transcript for "Retry".
    delayPublishingOutcomeUntil(this.#saveLateText(audioId, text, debugValues));
    dispatchDictation("lateTextReceived", audioId, { refinedText: currentText || refinedText });
  }

  /**
   * Saves a transcript that arrived after the end of its dictation. Does nothing if the history row
   * already has a transcript or the user has cancelled the dictation.
   */
  async #saveLateText(
    audioId: string,
    text: string,
    debugValues?: VoiceHistoryValues,
  ): Promise<void> {
    await waitUntilHistoryRowSaved();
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

  /**
   * Displays an error if the host app's text field didn't accept the transcript. Tapping "Retry"
   * inserts the transcript again, at the caret's current position if necessary.
   */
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

  /**
   * Handles a tap on "Retry". Inserts the transcript if it has already arrived. Otherwise, uploads
   * the full recording again.
   */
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
    const wasStarting = this.state.status === STARTING;
    this.#endDictation(wasStarting ? "discarded" : "cancelled");
    // Wait until the cancelled dictation no longer uses the microphone.
    await Promise.all([this.#pendingStart, this.#recording?.stop()]);
    // Release the microphone, which may have been opened before `startRecording` was called.
    if (wasStarting) this.#closeKeyboardMicrophone();
    return true;
  }

  /**
   * Ends the dictation when the keyboard is hidden. Otherwise, the microphone would record without
   * the user noticing, and the text could be inserted into another field.
   */
  async cancelDictationOnKeyboardHide(): Promise<void> {
    const recording = this.#recording;
    const hasRecording = this.state.status === RECORDING || this.state.status === PROCESSING;
    this.#endDictation("discarded");
    this.#recording = null;
    if (recording && (hasRecording || recording.isPassword))
      delayPublishingOutcomeUntil(this.#saveRecordingOnKeyboardHide(recording));
    await Promise.all([this.#pendingStart, recording?.stop()]);
    await this.closeMicrophone();
    await voiceHistoryService.flushLastHistory();
  }

  async #saveRecordingOnKeyboardHide(recording: Recording): Promise<void> {
    const status = await recording.saveHistoryRowOnKeyboardHide();
    if (status === "dismissed") this.#uploadFallback.cancelUpload(recording.audioId);
  }

  readonly handleImportantNotification = (notification: ImportantNotification): void => {
    const content = parseImportantNotification(notification);
    // Ignore notifications without visible content. Otherwise, the user wouldn't know why the
    // dictation ended.
    if (!content?.display) return;
    if (content.behavior?.interruptSession) fireAndForget(this.cancelRecording());
    this.emit("onImportantNotification", notification);
  };

  // End of a dictation

  /**
   * Applies an event that ends the dictation: stops all timers, discards unsent messages and
   * updates the history row. Returns false if the event was ignored.
   */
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
      delayPublishingOutcomeUntil(
        this.#saveHistoryRow({ ...historyValues, status: historyStatus }),
      );
    // Also stop the recorder if the dictation ended during the recording.
    if (previousStatus === RECORDING && recording) fireAndForget(this.#cleanUpRecording(recording));
    return true;
  }

  /** Stops all timers, including those that send the clips and monitor the recorder. */
  clearTimers(): void {
    clearTimeout(this.#refiningTimer);
    this.#refiningTimer = undefined;
    this.#cancelStateReset?.();
    this.#uploadFallback.cancelScheduledUpload();
    this.timeLimiter.stopLimit();
    this.chunkHandler.stopHandle();
    this.#recorderMonitor.stop();
  }

  startResetStateTimer(): void {
    this.#cancelStateReset?.();
    this.#cancelStateReset = startAccessibleTimeout(() => {
      this.#dispatch("reset");
      fireAndForget(voiceHistoryService.flushLastHistory());
    }, AUTO_RESET_DELAY_MS);
  }

  #dispatch(event: DictationEvent, change?: DictationChange): boolean {
    return dispatchDictation(event, this.state.audioId, change);
  }

  /**
   * Updates a history row without stopping the recording, unlike `#saveHistoryRow`. Does nothing
   * for dictations into password fields.
   */
  #updateHistoryRow(audioId: string, change: VoiceHistoryValues): void {
    if (this.#passwordAudioIds.includes(audioId)) return;
    fireAndForget(voiceHistoryService.updateHistoryByAudioId(audioId, change));
  }

  async #saveHistoryRow(change?: VoiceHistoryValues): Promise<void> {
    await this.#recording?.saveHistoryRow(change);
  }

  // Deferred sending: the selected text may still be unknown when the recording of a rewrite starts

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
      addContextToQueuedMessages(queue, audioId, context, audioContext);
    }
    this.webSocketService.setMessageSendEnabled(true);
    fireAndForget(this.webSocketService.processMessageQueue());
  }

  // Lifecycle of the service

  initialize(): void {
    this.clearTimers();
    this.initListeners();
    fireAndForget(this.#connectSocket());
  }

  async #connectSocket(): Promise<void> {
    const isSameAuth = createSameAuthCheck();
    const auth = (await withRetries(readUserInfo))?.auth;
    // Don't use these credentials if the user has signed out in the meantime.
    if (isSameAuth()) this.#updateSocketAuth(auth);
    await this.webSocketService.connect();
  }

  #updateSocketAuth(auth?: AuthInfo | null): void {
    this.webSocketService.updateUserToken({
      userId: auth?.user_id ?? "",
      token: auth?.refresh_token ?? "",
    });
  }

  /**
   * Ends the previous user's dictation, so that the next user can't see the transcript. Then
   * switches to the new credentials.
   */
  async handleAuthChange(): Promise<void> {
    const cancellation = this.cancelRecording();
    this.#endDictation("discarded");
    this.#updateSocketAuth(getCurrentAuth());
    await cancellation;
  }

  /** Stops all timers and listeners. If `shouldCloseSocket` is false, the connection stays open. */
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

  /** Releases the microphone, unless a recording is running or being started. */
  async closeMicrophone(): Promise<void> {
    await withRetries(async () => {
      const { status } = this.state;
      if (status === STARTING || status === RECORDING) return;
      await microphoneRecorderService.stopService();
    });
  }

  /**
   * Releases the microphone if this app is the keyboard. The main app keeps it open between
   * recordings.
   */
  #closeKeyboardMicrophone(): void {
    if (isKeyboardApp()) fireAndForget(this.closeMicrophone());
  }

  // Logs

  /**
   * Adds an entry to the debug log of staff accounts. Skips all entries about dictated passwords,
   * even if they arrive after the dictation.
   */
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

  /**
   * Returns the latency from the tap on the voice button to the open microphone, and to the first
   * audio sample. Omits unknown values.
   */
  getAudioStartupLatencyFields(stopResult: Partial<AudioRecordingStopResult>) {
    return createStartupLatencyFields(this.state, stopResult);
  }
}

/** Removes Markdown formatting from rewrites, because text fields can't display it. */
const cleanResponseText = (mode: VoiceSessionModeEnum | null | undefined, text: string) =>
  mode === VoiceSessionModeEnum.COMMAND ? cleanMarkdownText(text) : text;

/** Returns whether the recording must not start, because the text to rewrite couldn't be read. */
const isRecordingDisabled = ({ context }: RecordingSetup) =>
  context.voiceRecorderPolicy === VoiceRecorderPolicyEnum.DISABLED;

/** Returns the error that is displayed after an interruption of the recording. */
const createInterruptionError = ({ errorCode = 0 }: RecordingResult): DictationChange => ({
  errorType: AUDIO_FAILED,
  errorDetails: { code: errorCode, message: audioExceptionMessages(errorCode) },
});

export const voiceRecorderService = new VoiceRecorderService();

onAuthChange(() => fireAndForget(voiceRecorderService.handleAuthChange()));
