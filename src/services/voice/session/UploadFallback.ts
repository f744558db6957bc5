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
 * If the server hasn't acknowledged the last clip this long after the stop, the recording is
 * uploaded.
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
   * The upload that the user has requested with "Retry" while this one is running. It starts only
   * if this one fails.
   */
  retryRequest?: UploadRequest;
}

/**
 * Uploads the full recording if the WebSocket connection was lost or the server responds too
 * slowly.
 */
export class UploadFallback {
  #timer?: ReturnType<typeof setTimeout>;
  #stoppedAt = 0;
  /**
   * The running uploads, by audio ID. There is at most one per recording, because two would slow
   * each other down.
   */
  readonly #uploads = new Map<string, Upload>();

  constructor(private readonly voiceRecorder: VoiceRecorder) {}

  /** Uploads the recording of the current dictation after the delay, unless `cancelTimer` is called. */
  schedule(recording: RecordingToUpload, delay: number): void {
    this.cancelTimer();
    const { audioId, userOverTime } = this.voiceRecorder.state;
    if (!audioId) return;
    this.#stoppedAt = recording.stoppedAt ?? 0;
    const request = { audioId, recording, userOverTime };
    this.#timer = setTimeout(() => fireAndForget(this.#upload(request)), delay);
  }

  cancelTimer(): void {
    clearTimeout(this.#timer);
  }

  /**
   * Cancels the planned upload if the server has received all clips soon after the stop. The text
   * is then expected over the WebSocket.
   */
  handleLastClipReceived(): void {
    if (performance.now() - this.#stoppedAt > UPLOAD_FALLBACK_DELAY_MS) return;
    this.cancelTimer();
    const { userOverTime } = this.voiceRecorder.state;
    const content = { userOverTime, receivedLastChunkTime: Date.now() };
    const type = "VoiceRecorderService: clear http fallback";
    fireAndForget(debugFileService.saveLog({ type, content }));
  }

  /** Aborts an upload whose text isn't needed any more, to save mobile data. */
  cancelUpload(audioId: string): void {
    this.#uploads.get(audioId)?.abortController.abort();
  }

  async #upload(request: UploadRequest): Promise<void> {
    const { audioId } = request;
    if (!this.#isAwaitingText(audioId)) return;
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
      // This call is necessary even if an error is already displayed, because the history stores
      // the text.
      const { refinedText, debug } = result;
      this.voiceRecorder.handleRefineSuccess(audioId, refinedText, { debug });
    } else if (upload.retryRequest) await this.#upload(upload.retryRequest);
    else if (this.#isAwaitingText(audioId)) this.#handleFailure(request, result);
  }

  #isAwaitingText(audioId: string): boolean {
    const { state } = this.voiceRecorder;
    return state.audioId === audioId && state.status === PROCESSING;
  }

  #handleFailure({ audioId }: UploadRequest, failure: VoiceRetryFailure): void {
    const { webSocketService: socket } = this.voiceRecorder;
    // The text may still arrive over the WebSocket. `startRefiningTimer` limits the wait.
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
