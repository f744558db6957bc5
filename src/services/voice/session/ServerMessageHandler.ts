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

const { UNKNOWN_ERROR } = TalvoranWebSocketServerErrorCodeEnum;

type Session = Pick<
  VoiceRecorderService,
  | "state"
  | "chunkHandler"
  | "webSocketService"
  | "handleProcessMode"
  | "handleRefineError"
  | "handleRefineSuccess"
>;

/** Finds out what the socket's messages and errors mean for the current dictation. */
export class ServerMessageHandler {
  constructor(
    private readonly session: Session,
    private readonly uploadFallback: UploadFallback,
  ) {}

  /** A message may contain several of these parts. */
  handleMessage(message: ServerVoiceMessage): void {
    const result =
      message.refine_completed ??
      message.refine_selected_text ??
      message.audio_processing_completed;
    if (result) this.session.handleRefineSuccess(result.audio_id, result.refined_text);

    const failure =
      message.error ??
      message.transcription_error ??
      message.refine_error ??
      message.refine_selected_text_error ??
      message.audio_processing_error;
    const { audioId, userOverTime } = this.session.state;
    if (failure && (!failure.audio_id || failure.audio_id === audioId)) {
      this.#fail(failure.code || UNKNOWN_ERROR, failure.detail);
    }

    // The rest is about a recording that the user has stopped.
    if (!audioId || !userOverTime) return;
    if (message.process_mode) {
      const isSearching = message.process_mode.web_access === true;
      const { SEARCHING, THINKING } = VoiceProcessModeEnum;
      this.session.handleProcessMode(audioId, isSearching ? SEARCHING : THINKING);
    }
    const clipCount = this.session.chunkHandler.state.audioSentFiles.length;
    if (message.received_audio_chunk_count?.index === clipCount) {
      this.uploadFallback.handleLastClipReceived();
    }
  }

  handleError({ needStop, serverCode, eventCode, detail }: WebSocketErrorInfo): void {
    const { state, webSocketService: socket } = this.session;
    const isAwaited =
      state.status === VoiceRecorderStatusEnum.PROCESSING && socket.isWholeRecordingSent();
    socket.resetState();
    // A recording of which something is still missing at the server is uploaded after its end.
    if (!state.audioId || !(isAwaited || needStop)) return;
    if (serverCode && serverCode !== UNKNOWN_ERROR) this.#fail(serverCode, detail);
    else if (POOR_CONNECTION_CLOSE_CODES.includes(eventCode)) {
      this.#fail(-1, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
    } else this.#fail(eventCode);
  }

  #fail(code: number, message = ""): void {
    const { session } = this;
    const text = message || t(ERROR_MESSAGES.TRANSCRIPT_FAILED);
    const { WEBSOCKET_ERROR } = VoiceRecorderErrorTypeEnum;
    session.handleRefineError(session.state.audioId, WEBSOCKET_ERROR, code, text);
  }
}
