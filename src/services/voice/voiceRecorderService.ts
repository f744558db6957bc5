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
import { parseImportantNotification } from "../../foundation/text/importantNotification";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { t } from "../../i18n/i18n";
import { microphoneRecorderService } from "../audio/microphoneRecorderService";
import { createAuthGuard, currentAuth, onAuthChange } from "../auth/authChanges";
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
  type EndingName,
  endingOf,
  NO_DICTATION,
  useDictation,
} from "./dictation";
import { isPasswordField, PASSWORD, readKeyboardInputContext } from "./keyboardInputContext";
import { RETRYABLE_VOICE_ERROR_TYPES } from "./retryableErrors";
import { RecorderWatch } from "./session/RecorderWatch";
import { Recording, type RecordingEnd } from "./session/Recording";
import {
  audioStartupLatency,
  endMessageOf,
  modeMessageOf,
  refreshQueuedMessages,
  startMessageOf,
} from "./session/recordingMessages";
import { ServerMessageHandler } from "./session/ServerMessageHandler";
import {
  findStartError,
  loadRecordingSetup,
  type RecordingSetup,
  type RecordingStartError,
} from "./session/startFacts";
import { FALLBACK_DELAY_MS, type RecordedSound, UploadFallback } from "./session/UploadFallback";
import {
  TalvoranWebSocketService,
  type WebSocketErrorInfo,
} from "./socket/TalvoranWebSocketService";
import type { ServerVoiceMessage } from "./socket/voiceMessages";
import { VoiceRecorderChunkHandler } from "./VoiceRecorderChunkHandler";
import { VoiceRecorderTimeLimiter } from "./VoiceRecorderTimeLimiter";
import { publishAfter, waitForHistoryRow } from "./voiceRecorderStore";

const { STARTING, RECORDING, PROCESSING, ERROR } = VoiceRecorderStatusEnum;
const { AUDIO_FAILED, PROCESSING_TIMEOUT, RECORDING_LIMIT, UNKNOWN_ERROR } =
  VoiceRecorderErrorTypeEnum;

const RECORDING_LIMIT_TIME = 9 * TIME_UNITS.MINUTE;
const WARNING_TIME = (IS_TALVORAN_DEBUG ? 1 : 8) * TIME_UNITS.MINUTE;
/** How long the refined text is awaited after the stop. */
const REFINING_TIME = 20 * TIME_UNITS.SECOND;
/** How long an outcome stays before the session is idle again. */
const OUTCOME_TIME = 3 * TIME_UNITS.SECOND;
/** With more clips than this unacknowledged at the stop, the socket lags behind. */
const MOST_CLIPS_UNDER_WAY = 3;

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
    limitTime: RECORDING_LIMIT_TIME,
    warnTime: WARNING_TIME,
    onTimeLimit: () => fireAndForget(this.stopRecording(true)),
    onTimeWarning: () =>
      this.#tell("listened", {
        shouldShowWarning: true,
        // Told anew: the clock may have been set since the start.
        recordingDeadlineTime: Date.now() + RECORDING_LIMIT_TIME - WARNING_TIME,
      }),
  });
  readonly chunkHandler = new VoiceRecorderChunkHandler(this, this.webSocketService);
  readonly #uploadFallback = new UploadFallback(this);
  readonly #serverMessages = new ServerMessageHandler(this, this.#uploadFallback);
  readonly #recorderWatch = new RecorderWatch(() => fireAndForget(this.#finish()));

  #subscriptions: Subscription[] = [];
  #refiningTimer?: Timer;
  #resetStateTimer?: Timer;
  /** The last dictation whose start has begun: the controls ask for one before they know where it will go. */
  #started = "";
  /** The last one, until the next begins. */
  #recording: Recording | null = null;
  /** The names of those that were said into a password field. */
  readonly #secrets: string[] = [];
  /** The last start with all that it had to take back. */
  #lastStart: Promise<unknown> = Promise.resolve();

  /** This app's own dictation. */
  get state(): Dictation {
    const now = useDictation.getState();
    return now.isRemote ? NO_DICTATION : now;
  }

  // Start

  /** The microphone takes longest: it opens while a start is still being decided on. */
  async openMicrophone(): Promise<void> {
    if (this.state.status === STARTING) await microphoneRecorderService.openAhead();
  }

  /** False when the start is refused or given up, or when there is a recording already. */
  async startRecording(): Promise<false | undefined> {
    const { audioId, status } = this.state;
    if (status === RECORDING || (status === STARTING && audioId === this.#started)) return false;
    this.#log("startRecording");
    // Its text would find nobody any more; in the history it can be sent again.
    if (status === PROCESSING) this.#end("overtaken");
    this.clearTimers();
    this.webSocketService.resetState();

    const id = status === STARTING ? audioId : beginDictation();
    if (!id) return false;
    this.webSocketService.replaceSilentConnection();
    this.#started = id;
    const run = this.#runStart(id, this.#lastStart).finally(() => this.#restMicrophone());
    this.#lastStart = run.catch(() => {});
    return run;
  }

  async #runStart(id: string, earlierStart: Promise<unknown>): Promise<false | undefined> {
    const isWanted = () => this.state.audioId === id && this.state.status === STARTING;
    // One that was given up may still be closing the microphone.
    await earlierStart;
    if (!isWanted()) return false;
    // Everything is asked for while the microphone opens: the user speaks already.
    const [native, refusal, facts] = await Promise.all([
      microphoneRecorderService.startRecording(),
      findStartError(),
      loadRecordingSetup().catch(() => null),
    ]);
    if (isWanted()) {
      if (native.success && !refusal && facts && !isDisabled(facts)) {
        this.#beginRecording(id, native.data, facts);
        return undefined;
      }
      // Whoever taps again now begins anew, while this one still takes back what it has begun.
      const { code, success } = native;
      if (refusal) this.#refuse(refusal);
      else if (!success) {
        this.#refuse({ errorType: AUDIO_FAILED, code, message: audioExceptionMessages(code) });
      } else if (facts) this.#end("dropped");
      else this.#refuse({ errorType: UNKNOWN_ERROR, message: t(ERROR_MESSAGES.TRANSCRIPT_FAILED) });
    }
    if (native.success) await this.#takeBack(native.data);
    return false;
  }

  #refuse({ errorType, code = -1, message, log }: RecordingStartError): void {
    this.#end("refused", { errorType, errorDetails: { code, message } });
    if (log) this.#log(`start recording failed: ${log[0]}`, log[1]);
  }

  /** A recording that nobody wants any more leaves no file. */
  async #takeBack(files: AudioRecordingFiles): Promise<void> {
    await microphoneRecorderService.cancelRecording();
    await microphoneRecorderService.clearAudioCache(files.oggFilePath);
  }

  /** In one go, so that nothing of the recording is sent ahead of its start. */
  #beginRecording(audioId: string, native: AudioRecordingStartResult, facts: RecordingSetup): void {
    const { context, settings } = facts;
    const { sessionMode = context.voiceSessionMode ?? VoiceSessionModeEnum.TRANSCRIPT } =
      this.state;
    // What the phone has stored may be the field before: its disk may be full.
    const { field = context } = this.state;
    const socket = this.webSocketService;
    dispatchDictation("heard", audioId, {
      sessionMode,
      field,
      startRecordingTime: native.timestamp,
      recordingDeadlineTime: Date.now() + RECORDING_LIMIT_TIME,
      inputDevice: native.input_device,
      outputDevice: native.output_device,
    });
    const recording = new Recording(audioId, native, isPasswordField(field));
    this.#recording = recording;
    if (recording.isSecret) this.#secrets.push(audioId);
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
    const path = isOpus ? native.oggFilePath : native.wavFilePath;
    fireAndForget(recording.addRow(startMessage, path, sessionMode, modeMessage.parameters));
    this.#recorderWatch.start();
  }

  // Recording

  readonly handleAudioRipplesData = (audioRipplesData: number[]): void => {
    this.#recorderWatch.hear();
    this.#tell("listened", { audioRipplesData });
  };

  readonly handleAudioSilenceDetected = (): void => {
    const message = t(ERROR_MESSAGES.AUDIO_SILENCE_DETECTED);
    this.#end("silent", { errorType: AUDIO_FAILED, errorDetails: { code: -1, message } });
  };

  /** Another app or a call may take the microphone; what was recorded until then counts. */
  readonly handleAudioException = async ({ params }: AudioExceptionEvent): Promise<void> => {
    if (params.data || params.status === "idle") await this.#finish();
  };

  /** The field that the dictation is for has become a password field: nothing of it may be kept. */
  protectPassword(): void {
    const { audioId, field = {} } = this.state;
    if (!audioId || isPasswordField(field)) return;
    this.#tell("protected", { field: { ...field, keyboardType: PASSWORD } });
    this.#secrets.push(audioId);
    fireAndForget(debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG));
    if (this.#recording?.audioId === audioId) fireAndForget(this.#recording.protect());
  }

  // Stop

  /** True when the recording goes on to be turned into text. */
  async stopRecording(isTimeLimit = false): Promise<boolean> {
    this.#log("stopRecording");
    if (this.state.status === STARTING) {
      this.#end("dropped");
      this.#restMicrophone();
      return false;
    }
    if (!isTimeLimit) return this.#finish();
    const message = t(ERROR_MESSAGES.RECORDING_ENDED);
    return this.#finish({ errorType: RECORDING_LIMIT, errorDetails: { code: -1, message } });
  }

  /**
   * Ends the recording for whatever reason, and sees to its text. What was
   * recorded counts, however the recorder has come to its end.
   */
  async #finish(notice: DictationChange = {}): Promise<boolean> {
    const recording = this.#recording;
    const change = { audioRipplesData: [], userOverTime: Date.now(), ...notice };
    // The user's stop, the time limit's and the phone's may meet: the recording ends once.
    if (!recording || !this.#tell("stopped", change)) return false;
    this.clearTimers();
    const end = await recording.end();
    fireAndForget(recording.writeRow());
    // It may have failed or been cancelled while the recorder was finishing.
    const goesOn = !end.isTooShort && this.#isProcessing(recording);
    if (goesOn) await this.#sendRest(recording, end);
    fireAndForget(this.#tidyUp(recording));
    return goesOn;
  }

  #isProcessing({ audioId }: Recording): boolean {
    return this.state.audioId === audioId && this.state.status === PROCESSING;
  }

  async #sendRest(recording: Recording, end: RecordingEnd): Promise<void> {
    if (end.errorCode !== undefined) this.#tell("awaited", noticeOf(end));
    this.startRefiningTimer();
    const isAllSent = await this.chunkHandler.sendAudioChunks();
    if (!this.#isProcessing(recording)) return;

    const socket = this.webSocketService;
    if (!isAllSent || !end.isComplete) socket.resetState();
    if (socket.sessionId !== recording.audioId) {
      this.startEnableHttpTimer(end, 0);
      return;
    }
    const isLagging = socket.sendingAudioChunksCount > MOST_CLIPS_UNDER_WAY;
    this.startEnableHttpTimer(end, isLagging ? 0 : FALLBACK_DELAY_MS);
    socket.sendMessage(recording.audioId, endMessageOf(this.state, end));
  }

  /** After the recorder's end, and after its last words have been sent: they do not wait for it. */
  async #tidyUp(recording: Recording): Promise<void> {
    const end = await recording.end();
    // There is nothing that could be sent, whatever the screens show by now.
    if (end.isTooShort && this.state.audioId === recording.audioId) {
      const { status, errorType, errorDetails } = this.state;
      if (status === ERROR) this.#end("refusedEarly", { errorType, errorDetails });
      else if (end.errorCode === undefined) this.#end("dropped");
      else this.#end("broken", noticeOf(end));
    }
    fireAndForget(this.chunkHandler.clearAudioChunks(recording.files.oggClipsPath));
    this.#restMicrophone();
  }

  // Text

  /** Uploads the whole recording after the delay, unless the socket has been quicker. */
  startEnableHttpTimer(sound: RecordedSound, delay = FALLBACK_DELAY_MS): void {
    this.#uploadFallback.schedule(sound, delay);
  }

  startRefiningTimer(): void {
    clearTimeout(this.#refiningTimer);
    this.#refiningTimer = setTimeout(() => {
      this.#log("refining timeout");
      this.webSocketService.replaceDeadConnection(this.state.audioId);
      const message = t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
      this.#fail(PROCESSING_TIMEOUT, -1, message);
    }, REFINING_TIME);
  }

  readonly handleWebSocketReceiveMessage = (message: ServerVoiceMessage): void => {
    this.emit("onWebSocketReceiveMessage", message);
    this.#serverMessages.handleMessage(message);
    const { debug_info } = message;
    if (debug_info) this.#addToRow(debug_info.audio_id, { debug_info });
  };

  handleProcessMode(audioId: string, processMode: VoiceProcessModeEnum): void {
    dispatchDictation("awaited", audioId, { processMode });
  }

  handleRefineSuccess(audioId: string, text: string, debugInfo?: Record<string, unknown>): void {
    if (!audioId) return;
    this.#uploadFallback.cancelUpload(audioId);
    const { sessionMode, processMode, refinedText: known } = this.state;
    const refinedText = textOf(sessionMode, text);
    const debug = debugInfo && { debug_info: debugInfo };
    const isMeant = this.state.audioId === audioId;
    const row = { refined_text: refinedText, ...debug };
    if (isMeant && this.#end("written", { processMode, refinedText }, row)) return;
    // The user has been told of a failure. "Retry" brings what was there first.
    publishAfter(this.#keepLate(audioId, text, debug));
    dispatchDictation("answered", audioId, { refinedText: known || refinedText });
  }

  /** Nobody waits for it any more but the history, unless somebody has cancelled it. */
  async #keepLate(audioId: string, text: string, debug?: VoiceHistoryValues): Promise<void> {
    await waitForHistoryRow();
    const row = await voiceHistoryService.getHistoryByAudioId(audioId);
    if (!row || row.status === "transcript" || row.status === "dismissed") return;
    const refined_text = textOf(row.mode, text);
    const change: VoiceHistoryValues = { status: "transcript", refined_text, ...debug };
    if (this.#recording?.audioId === audioId) await this.#writeRow(change);
    else await voiceHistoryService.updateHistoryByAudioId(audioId, change);
  }

  /** The text is there, and the user may have it written where the caret stands by then. */
  handleUnwritten(audioId: string, refinedText: string): void {
    if (this.state.audioId !== audioId) return;
    const message = t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    const errorDetails = { code: -1, message, retryable: true };
    this.#end("unwritten", { refinedText, errorType: UNKNOWN_ERROR, errorDetails });
  }

  // Failure and retry

  readonly handleWebSocketError = (error: WebSocketErrorInfo): void =>
    this.#serverMessages.handleError(error);

  handleRefineError(
    audioId: string,
    errorType: VoiceRecorderErrorTypeEnum,
    code: number,
    message: string,
  ): void {
    this.webSocketService.resetState();
    if (audioId && this.state.audioId === audioId) this.#fail(errorType, code, message);
  }

  #fail(errorType: VoiceRecorderErrorTypeEnum, code: number, message: string): void {
    const retryable = RETRYABLE_VOICE_ERROR_TYPES.has(errorType);
    const errorDetails = { code, message, retryable };
    this.#end(retryable ? "failed" : "rejected", { errorType, errorDetails });
  }

  /** Sends the last recording again, whole, unless its text is there and no field has taken it. */
  async retryProcessing(): Promise<void> {
    this.#log("retryProcessing");
    const { refinedText } = this.state;
    if (refinedText) {
      this.#end("writtenAgain", { refinedText });
      return;
    }
    if (!this.#tell("retried")) return;
    this.clearTimers();
    this.webSocketService.resetState();
    this.startEnableHttpTimer({ oggFilePath: "", wavFilePath: "" }, 0);
  }

  // Cancel

  async cancelRecording(): Promise<true> {
    this.#log("cancelRecording");
    this.#end(this.state.status === STARTING ? "dropped" : "cancelled");
    // Until then the microphone is its own.
    await Promise.all([this.#lastStart, this.#recording?.end()]);
    return true;
  }

  /** The keyboard goes: nobody may be heard unseen, nor a text land in whatever field comes next. */
  async leave(): Promise<void> {
    const recording = this.#recording;
    const isOpen = this.state.status === RECORDING || this.state.status === PROCESSING;
    this.#end("dropped");
    this.#recording = null;
    if (recording && (isOpen || recording.isSecret)) publishAfter(this.#writeLeft(recording));
    await Promise.all([this.#lastStart, recording?.end()]);
    await this.closeMicrophone();
    await voiceHistoryService.settleLast();
  }

  async #writeLeft(recording: Recording): Promise<void> {
    const status = await recording.saveAbandoned();
    if (status === "dismissed") this.#uploadFallback.cancelUpload(recording.audioId);
  }

  readonly handleImportantNotification = (notification: ImportantNotification): void => {
    const part = parseImportantNotification(notification);
    // Nobody would see why the dictation ended.
    if (!part?.display) return;
    if (part.behavior?.interruptSession) fireAndForget(this.cancelRecording());
    this.emit("onImportantNotification", notification);
  };

  // What all endings share

  /** Puts everything of the dictation to rest. The table says what is left of it. */
  #end(name: EndingName, change: DictationChange = {}, row: VoiceHistoryValues = {}): boolean {
    const { audioId, status: before } = this.state;
    const { autoResets, row: status } = endingOf(name);
    if (!this.#tell(name, change)) return false;
    const recording = this.#recording;
    this.clearTimers();
    this.webSocketService.resetState();
    if (status === "dismissed") this.#uploadFallback.cancelUpload(audioId);
    if (autoResets) this.startResetStateTimer();
    if (status !== undefined) publishAfter(this.#writeRow({ ...row, status }));
    // The outcome was there while the microphone still ran.
    if (before === RECORDING && recording) fireAndForget(this.#tidyUp(recording));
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
    this.#recorderWatch.stop();
  }

  startResetStateTimer(): void {
    clearTimeout(this.#resetStateTimer);
    this.#resetStateTimer = setTimeout(() => {
      this.#tell("rested");
      fireAndForget(voiceHistoryService.settleLast());
    }, OUTCOME_TIME);
  }

  #tell(name: DictationEvent, change?: DictationChange): boolean {
    return dispatchDictation(name, this.state.audioId, change);
  }

  /** While the recording runs, or for one that is over. */
  #addToRow(audioId: string, change: VoiceHistoryValues): void {
    if (this.#secrets.includes(audioId)) return;
    fireAndForget(voiceHistoryService.updateHistoryByAudioId(audioId, change));
  }

  async #writeRow(change?: VoiceHistoryValues): Promise<void> {
    await this.#recording?.writeRow(change);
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
      this.#addToRow(audioId, { audio_context: audioContext });
      const queue = this.webSocketService.getMessageQueue();
      refreshQueuedMessages(queue, audioId, context, audioContext);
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
    const isSamePerson = createAuthGuard();
    const auth = (await withRetries(readUserInfo))?.auth;
    // Whoever has left meanwhile must not speak again.
    if (isSamePerson()) this.#takeCredential(auth);
    await this.webSocketService.connect();
  }

  #takeCredential(auth?: AuthInfo | null): void {
    this.webSocketService.updateUserToken({
      userId: auth?.user_id ?? "",
      token: auth?.refresh_token ?? "",
    });
  }

  /** What the last person has said is in their history, and nowhere else. */
  async changePerson(): Promise<void> {
    const isCancelled = this.cancelRecording();
    this.#end("dropped");
    this.#takeCredential(currentAuth());
    await isCancelled;
  }

  /** With `closeSocket` false the connection outlives the listening. */
  destroy(closeSocket = true): void {
    if (this.state.status === STARTING) this.#end("dropped");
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
  #restMicrophone(): void {
    if (isKeyboardApp()) fireAndForget(this.closeMicrophone());
  }

  // Logs

  /** Also the staff's log holds no password, however late the server answers. */
  readonly handleWebSocketLog = (type: string, content: unknown): void => {
    const isSecret = this.#secrets.some((audioId) => JSON.stringify(content).includes(audioId));
    if (!isSecret) fireAndForget(debugFileService.saveLog({ type, content }));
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
  getAudioStartupLatencyFields(native: Partial<AudioRecordingStopResult>) {
    return audioStartupLatency(this.state, native);
  }
}

/** A rewrite comes with signs for its look, which no field would show. */
const textOf = (mode: VoiceSessionModeEnum | null | undefined, answer: string) =>
  mode === VoiceSessionModeEnum.COMMAND ? cleanMarkdownText(answer) : answer;

/** The text that was to be changed could not be read. */
const isDisabled = ({ context }: RecordingSetup) =>
  context.voiceRecorderPolicy === VoiceRecorderPolicyEnum.DISABLED;

/** What the user reads when the recording has not ended by their own hand. */
const noticeOf = ({ errorCode = 0 }: RecordingEnd): DictationChange => ({
  errorType: AUDIO_FAILED,
  errorDetails: { code: errorCode, message: audioExceptionMessages(errorCode) },
});

export const voiceRecorderService = new VoiceRecorderService();

onAuthChange(() => fireAndForget(voiceRecorderService.changePerson()));
