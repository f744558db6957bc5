import { ERROR_MESSAGES } from "../../../foundation/errorMessages";
import { reportFailure } from "../../../foundation/errorReporting";
import type { AudioRecordingFiles } from "../../../foundation/native/QVAudioRecorderModule";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { t } from "../../../i18n/i18n";
import { networkInfoService } from "../../api/networkInfoService";
import { debugFileService } from "../../debugLog/debugFileService";
import { voiceHistoryService } from "../../history/voiceHistoryService";
import {
  type VoiceRetryFailure,
  type VoiceRetryResult,
  voiceRetryService,
} from "../../history/voiceRetryService";
import type { VoiceRecorderService } from "../voiceRecorderService";
import type { RecordingResult } from "./Recording";

const { PROCESSING } = VoiceRecorderStatusEnum;

/**
 * How long to wait for the server to acknowledge the last clip after the recording has stopped.
 * After that, the full recording is uploaded over HTTP.
 */
export const UPLOAD_FALLBACK_DELAY_MS = 3000;

/** The files of a recording. If the paths are empty, the path in the history row is used. */
export type RecordingToUpload = AudioRecordingFiles &
  Partial<Pick<RecordingResult, "audio_time" | "stoppedAt">>;

type VoiceRecorder = Pick<
  VoiceRecorderService,
  | "state"
  | "webSocketService"
  | "handleImportantNotification"
  | "handleRefineError"
  | "handleRefineSuccess"
>;

interface UploadRequest {
  audioId: string;
  recording: RecordingToUpload;
  userOverTime?: number;
}

interface Upload {
  abortController: AbortController;
  /**
   * Set if the user taps "Retry" during this upload. The retry starts only if this upload fails.
   */
  retryRequest?: UploadRequest;
}

/**
 * Uploads the full recording over HTTP if its clips couldn't be sent over the WebSocket, if the
 * server responds too slowly, or if the user taps "Retry".
 */
export class UploadFallback {
  #timer?: ReturnType<typeof setTimeout>;
  #stoppedAt = 0;
  /**
   * The uploads in progress, keyed by audio ID. Each recording has only one upload at a time,
   * because parallel uploads would slow each other down.
   */
  readonly #uploads = new Map<string, Upload>();

  constructor(private readonly voiceRecorder: VoiceRecorder) {}

  /**
   * Uploads the current dictation's recording after `delay` ms, unless `cancelScheduledUpload` is
   * called before.
   */
  scheduleUpload(recording: RecordingToUpload, delay: number): void {
    this.cancelScheduledUpload();
    const { audioId, userOverTime } = this.voiceRecorder.state;
    if (!audioId) return;
    this.#stoppedAt = recording.stoppedAt ?? 0;
    const request = { audioId, recording, userOverTime };
    this.#timer = setTimeout(() => fireAndForget(this.#upload(request)), delay);
  }

  cancelScheduledUpload(): void {
    clearTimeout(this.#timer);
  }

  /**
   * Cancels the scheduled upload if the server has acknowledged all clips in time. The transcript
   * should then arrive over the WebSocket.
   */
  handleLastClipReceived(): void {
    if (performance.now() - this.#stoppedAt > UPLOAD_FALLBACK_DELAY_MS) return;
    this.cancelScheduledUpload();
    const { userOverTime } = this.voiceRecorder.state;
    const content = { userOverTime, receivedLastChunkTime: Date.now() };
    const type = "VoiceRecorderService: clear http fallback";
    fireAndForget(debugFileService.saveLog({ type, content }));
  }

  /** Aborts an unnecessary upload to save mobile data. */
  cancelUpload(audioId: string): void {
    this.#uploads.get(audioId)?.abortController.abort();
  }

  async #upload(request: UploadRequest): Promise<void> {
    const { audioId } = request;
    if (!this.#isAwaitingTranscript(audioId)) return;
    const runningUpload = this.#uploads.get(audioId);
    if (runningUpload) {
      runningUpload.retryRequest = request;
      return;
    }
    const upload: Upload = { abortController: new AbortController() };
    this.#uploads.set(audioId, upload);
    const result = await sendRecording(request, upload.abortController);
    this.#uploads.delete(audioId);
    if (result.success) {
      this.voiceRecorder.webSocketService.replaceDeadConnection(audioId);
      // Report the transcript even if an error is already displayed, so that it is saved in the
      // history.
      const { refinedText, debug } = result;
      this.voiceRecorder.handleRefineSuccess(audioId, refinedText, { debug });
    } else if (upload.retryRequest) await this.#upload(upload.retryRequest);
    else if (this.#isAwaitingTranscript(audioId)) this.#handleFailure(request, result);
  }

  #isAwaitingTranscript(audioId: string): boolean {
    const { state } = this.voiceRecorder;
    return state.audioId === audioId && state.status === PROCESSING;
  }

  #handleFailure({ audioId }: UploadRequest, failure: VoiceRetryFailure): void {
    const { webSocketService: socket } = this.voiceRecorder;
    // Don't report an error yet, because the transcript may still arrive over the WebSocket.
    // `startRefiningTimer` limits how long to wait for it.
    if (socket.sessionId && socket.isConnected()) return;
    const { errorType, errorDetails, importantNotification } = failure;
    const message = networkInfoService.isNetworkConnected
      ? errorDetails.message || t(ERROR_MESSAGES.TRANSCRIPT_FAILED)
      : t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
    this.voiceRecorder.handleRefineError(audioId, errorType, errorDetails.code || -1, message);
    if (importantNotification)
      this.voiceRecorder.handleImportantNotification(importantNotification);
  }
}

async function sendRecording(
  { audioId, recording, userOverTime }: UploadRequest,
  abortController: AbortController,
): Promise<VoiceRetryResult> {
  const row = await voiceHistoryService.getHistoryByAudioId(audioId).catch((error) => {
    reportFailure("[UploadFallback] The history can't be read:", error);
    return null;
  });
  return voiceRetryService.retryByHistoryItem(row, {
    abortController,
    oggFilePath: recording.oggFilePath,
    wavFilePath: recording.wavFilePath,
    duration: recording.audio_time,
    updateHistory: false,
    buildFormData(form) {
      if (userOverTime) form.append("user_over_time", String(userOverTime));
      return form;
    },
  });
}
