import { ERROR_MESSAGES } from "../../../foundation/errorMessages";
import {
  VoiceProcessModeEnum,
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
} from "../../../foundation/native/stored/voiceEnums";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { t } from "../../../i18n/i18n";
import { POOR_CONNECTION_CLOSE_CODES } from "../socket/closeReasons";
import type { WebSocketErrorInfo } from "../socket/TalvoranWebSocketService";
import type { ServerVoiceMessage } from "../socket/voiceMessages";
import type { VoiceRecorderService } from "../voiceRecorderService";
import type { UploadFallback } from "./UploadFallback";

const { MAX_CONNECTIONS_REACHED, UNKNOWN_ERROR } = TalvoranWebSocketServerErrorCodeEnum;

type VoiceRecorder = Pick<
  VoiceRecorderService,
  | "state"
  | "chunkHandler"
  | "webSocketService"
  | "handleProcessMode"
  | "handleRefineError"
  | "handleRefineSuccess"
>;

/**
 * Handles the server's messages and the errors of the WebSocket connection for the current
 * dictation.
 */
export class ServerMessageHandler {
  constructor(
    private readonly voiceRecorder: VoiceRecorder,
    private readonly uploadFallback: UploadFallback,
  ) {}

  /** Handles a transcript, an error, a progress report or an acknowledgement from the server. */
  handleMessage(message: ServerVoiceMessage): void {
    const result =
      message.refine_completed ??
      message.refine_selected_text ??
      message.audio_processing_completed;
    if (result) this.voiceRecorder.handleRefineSuccess(result.audio_id, result.refined_text);

    const failure =
      message.error ??
      message.transcription_error ??
      message.refine_error ??
      message.refine_selected_text_error ??
      message.audio_processing_error;
    const { audioId, userOverTime } = this.voiceRecorder.state;
    if (failure && (!failure.audio_id || failure.audio_id === audioId)) {
      this.#reportFailure(failure.code || UNKNOWN_ERROR, failure.detail);
    }

    // Ignore progress reports and acknowledgements until the recording has stopped.
    if (!audioId || !userOverTime) return;
    if (message.process_mode) {
      const isSearching = message.process_mode.web_access === true;
      const { SEARCHING, THINKING } = VoiceProcessModeEnum;
      this.voiceRecorder.handleProcessMode(audioId, isSearching ? SEARCHING : THINKING);
    }
    const sentClipCount = this.voiceRecorder.chunkHandler.state.audioSentFiles.length;
    if (message.received_audio_chunk_count?.index === sentClipCount) {
      this.uploadFallback.handleLastClipReceived();
    }
  }

  handleError({ needStop, serverCode, eventCode, detail }: WebSocketErrorInfo): void {
    const { state, webSocketService: socket } = this.voiceRecorder;
    // If the user has too many connections, the server hasn't read the recording, so no transcript
    // will arrive over the WebSocket.
    const isAwaitingText =
      state.status === VoiceRecorderStatusEnum.PROCESSING &&
      socket.isWholeRecordingSent() &&
      serverCode !== MAX_CONNECTIONS_REACHED;
    socket.resetState();
    // Report the error only if the dictation has to stop or is waiting for its transcript.
    // Otherwise, the dictation continues, and the full recording is uploaded when it ends.
    if (!state.audioId || !(isAwaitingText || needStop)) return;
    if (serverCode && serverCode !== UNKNOWN_ERROR) this.#reportFailure(serverCode, detail);
    else if (POOR_CONNECTION_CLOSE_CODES.includes(eventCode)) {
      this.#reportFailure(-1, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
    } else this.#reportFailure(eventCode);
  }

  #reportFailure(code: number, message = ""): void {
    const { voiceRecorder } = this;
    const displayedMessage = message || t(ERROR_MESSAGES.TRANSCRIPT_FAILED);
    const { WEBSOCKET_ERROR } = VoiceRecorderErrorTypeEnum;
    voiceRecorder.handleRefineError(
      voiceRecorder.state.audioId,
      WEBSOCKET_ERROR,
      code,
      displayedMessage,
    );
  }
}
