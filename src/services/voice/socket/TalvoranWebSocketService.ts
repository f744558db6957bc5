import { EventEmitter } from "../../../foundation/EventEmitter";
import { ERROR_MESSAGES } from "../../../foundation/errorMessages";
import { AppHelperModule } from "../../../foundation/native/AppHelperModule";
import { WebSocket } from "../../../foundation/native/network";
import type { ImportantNotification } from "../../../foundation/native/stored/ImportantNotification";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { uuidV4 } from "../../../foundation/uuid";
import { t } from "../../../i18n/i18n";
import { networkInfoService } from "../../api/networkInfoService";
import { securityService } from "../../api/securityService";
import { POOR_CONNECTION_CLOSE_CODES, WEBSOCKET_CLOSE_REASONS } from "./closeReasons";
import { getTalvoranWebSocketUrl } from "./getTalvoranWebSocketUrl";
import { parseCloseReason, type ServerCloseReason } from "./parseCloseReason";
import { parseServerMessage } from "./parseServerMessage";
import type {
  ClientVoiceMessage,
  ServerVoiceMessage,
  SetAudioChunkInfoMessage,
} from "./voiceMessages";

const CLIENT_CLOSE_REASON = "Client initiated disconnect";
const NETWORK_LOST_CLOSE_CODE = 3001;
/**
 * The minimum time between two reconnects after the server has rejected a signature. Prevents an
 * endless loop if the signature with the corrected time is rejected, too.
 */
const MIN_RECONNECT_INTERVAL_MS = 10_000;
/**
 * How long a connection may be idle before it is replaced. Mobile networks may drop idle
 * connections without closing them.
 */
const MAX_CONNECTION_IDLE_MS = 4 * 60_000;

export enum TalvoranWebSocketReadyStateEnum {
  UNINSTANTIATED = -1,
  CONNECTING = 0,
  OPEN = 1,
  CLOSING = 2,
  CLOSED = 3,
}

export interface WebSocketUserInfo {
  userId: string;
  /** The refresh token. */
  token: string;
}

export interface WebSocketErrorInfo {
  /** The close code of the WebSocket connection. */
  eventCode: number;
  serverCode: number;
  /** The error message for the user. */
  detail: string;
  /** Whether the dictation has to end immediately. */
  needStop: boolean;
}

interface AudioChunk {
  bytes: Uint8Array;
  index: number;
  /** In seconds. */
  duration: number;
}

/** A message or clip in the send queue. `sessionId` is the `audioId` of its recording. */
export interface WebSocketQueueItem {
  sessionId: string;
  timestamp: number;
  message?: ClientVoiceMessage;
  audio?: AudioChunk;
}

interface Connection {
  id: string;
  socket: WebSocket;
  /**
   * The `audioId` of the last recording that was sent over this connection, even if only in part.
   */
  sessionId: string;
  /**
   * When the server last sent a message. Before the first message, this is the time when the
   * connection was created.
   */
  lastMessageTime: number;
}

export interface TalvoranWebSocketState {
  sessionId: string;
  readyState: TalvoranWebSocketReadyStateEnum;
  lastError?: WebSocketErrorInfo;
  messageQueue: WebSocketQueueItem[];
  sendingAudioChunksCount: number;
  nextAudioChunkIndex: number;
  messageSendEnabled: boolean;
}

interface SocketEvents {
  onStateChange: [state: TalvoranWebSocketState];
  onOpen: [];
  onClose: [event: { code: number; reason: string }];
  onError: [error: WebSocketErrorInfo];
  onLog: [type: string, content: unknown];
  onReceiveMessage: [message: ServerVoiceMessage];
  onImportantNotification: [notification: ImportantNotification];
}

/**
 * Sends recordings to the server over a WebSocket connection. Messages and clips share one queue
 * and are sent in order. The number of unacknowledged clips is limited.
 */
export class TalvoranWebSocketService extends EventEmitter<SocketEvents> {
  #connection: Connection | null = null;
  #isCreatingConnection = false;
  #user: WebSocketUserInfo = { userId: "", token: "" };
  #sessionId = "";
  #lastError?: WebSocketErrorInfo;
  #queue: WebSocketQueueItem[] = [];
  #isProcessingQueue = false;
  #hasQueueChanged = false;
  #sendingAudioChunksCount = 0;
  #nextAudioChunkIndex = 0;
  #isWholeRecordingSent = false;
  #maxAudioChunkQueueSize = 1;
  #messageSendEnabled = true;
  /** Delays the next clip until the native main thread has had time to handle touches. */
  #pauseAfterClip: Promise<unknown> | null = null;
  #lastReconnectTime = Number.NEGATIVE_INFINITY;

  constructor(private readonly options: { apiPath: string }) {
    super();
    networkInfoService.addListener("onNetworkConnected", () => this.connect());
    networkInfoService.addListener("onNetworkDisconnected", () =>
      this.disconnect(NETWORK_LOST_CLOSE_CODE),
    );
  }

  get sessionId(): string {
    return this.#sessionId;
  }

  /** The number of clips that the server hasn't acknowledged yet. */
  get sendingAudioChunksCount(): number {
    return this.#sendingAudioChunksCount;
  }

  get state(): TalvoranWebSocketState {
    return {
      sessionId: this.#sessionId,
      readyState: this.getReadyState(),
      lastError: this.#lastError,
      messageQueue: this.#queue,
      sendingAudioChunksCount: this.#sendingAudioChunksCount,
      nextAudioChunkIndex: this.#nextAudioChunkIndex,
      messageSendEnabled: this.#messageSendEnabled,
    };
  }

  getReadyState(): TalvoranWebSocketReadyStateEnum {
    return this.#connection?.socket.readyState ?? TalvoranWebSocketReadyStateEnum.UNINSTANTIATED;
  }

  isConnected(): boolean {
    return this.getReadyState() === TalvoranWebSocketReadyStateEnum.OPEN;
  }

  /**
   * Returns whether the whole recording has been sent and only the server's response is missing.
   */
  isWholeRecordingSent(): boolean {
    return this.#isWholeRecordingSent;
  }

  isConnecting(): boolean {
    return (
      this.#isCreatingConnection ||
      this.getReadyState() === TalvoranWebSocketReadyStateEnum.CONNECTING
    );
  }

  /**
   * Returns the queue itself, not a copy, because callers modify messages that haven't been sent
   * yet.
   */
  getMessageQueue(): WebSocketQueueItem[] {
    return this.#queue;
  }

  setMaxAudioChunkQueueSize(size: number): void {
    this.#maxAudioChunkQueueSize = size;
  }

  setMessageSendEnabled(enabled: boolean): void {
    this.#messageSendEnabled = enabled;
  }

  // Recording

  /**
   * Selects the recording to send. `sessionId` is the recording's `audioId`. Queued messages and
   * clips of other recordings are discarded.
   */
  updateSessionId(sessionId: string): void {
    this.#sessionId = sessionId;
    this.emit("onStateChange", this.state);
  }

  /** Stops sending the recording and clears the queue. The connection stays open. */
  resetState(): void {
    this.#sessionId = "";
    this.#lastError = undefined;
    this.#messageSendEnabled = true;
    this.resetQueue();
    this.emit("onStateChange", this.state);
  }

  resetQueue(): void {
    this.#queue.length = 0;
    this.#sendingAudioChunksCount = 0;
    this.#nextAudioChunkIndex = 0;
    this.#isWholeRecordingSent = false;
  }

  cleanup(): void {
    this.disconnect();
    this.resetState();
  }

  sendMessage(sessionId: string, message: ClientVoiceMessage): void {
    this.#enqueue({ sessionId, message, timestamp: Date.now() });
  }

  sendAudioChunk(
    sessionId: string,
    bytes: Uint8Array,
    { duration, index }: { duration: number; index?: number },
  ): void {
    if (!sessionId) return;
    this.#nextAudioChunkIndex++;
    const audio = { bytes, index: index ?? this.#nextAudioChunkIndex, duration };
    this.#enqueue({ sessionId, audio, timestamp: Date.now() });
  }

  #enqueue(item: WebSocketQueueItem): void {
    if (!item.sessionId) return;
    this.#queue.push(item);
    fireAndForget(this.processMessageQueue());
  }

  // Queue

  async processMessageQueue(): Promise<void> {
    if (this.#isProcessingQueue) {
      // Make the running call check the queue again, because it may already have reached the end.
      this.#hasQueueChanged = true;
      return;
    }
    this.#isProcessingQueue = true;
    try {
      do {
        this.#hasQueueChanged = false;
        await this.#sendQueuedMessages();
      } while (this.#hasQueueChanged);
    } catch (error) {
      console.error("[WebSocketService] process message queue error:", error);
    } finally {
      this.#isProcessingQueue = false;
    }
  }

  async #sendQueuedMessages(): Promise<void> {
    for (let item = this.#queue[0]; item; item = this.#queue[0]) {
      if (item.sessionId !== this.#sessionId) {
        this.#queue.shift();
        continue;
      }
      const connection = this.#connection;
      if (!connection || !this.isConnected()) {
        this.#logNotConnected();
        if (networkInfoService.isNetworkConnected) fireAndForget(this.connect());
        return;
      }
      if (!this.#messageSendEnabled) return;
      const hasMaxClipsInFlight = this.#sendingAudioChunksCount >= this.#maxAudioChunkQueueSize;
      if (item.audio && hasMaxClipsInFlight) return;
      if (item.audio && this.#pauseAfterClip) {
        await this.#pauseAfterClip;
        this.#pauseAfterClip = null;
        continue;
      }

      this.#queue.shift();
      connection.sessionId = item.sessionId;
      try {
        if (item.audio) this.#sendClip(connection.socket, item.sessionId, item.audio);
        else if (item.message) this.#sendJson(connection.socket, item.message);
        this.#isWholeRecordingSent = item.message?.type === "end_audio";
      } catch (error) {
        const itemType = item.audio ? "audio chunk" : "message";
        console.error(`[WebSocketService] Error sending ${itemType}:`, error);
        // Stop sending, because the server now lacks a part of the recording. The full recording is
        // uploaded later.
        if (item.sessionId === this.#sessionId) this.resetState();
      }
    }
  }

  #sendClip(socket: WebSocket, sessionId: string, clip: AudioChunk): void {
    const { bytes, index, duration } = clip;
    const size = bytes.byteLength;
    this.#sendingAudioChunksCount++;
    this.#sendJson(socket, {
      audio_id: sessionId,
      type: "set_audio_chunk_info",
      index,
      size,
      duration,
    });
    socket.send(bytes);
    this.#log("WebSocket send audio chunk", { sessionId, index, size });
    this.#pauseAfterClip = AppHelperModule.dispatchMainQueue().catch(() => {});
  }

  #sendJson(socket: WebSocket, message: ClientVoiceMessage | SetAudioChunkInfoMessage): void {
    socket.send(JSON.stringify(message));
    this.#log("WebSocket send message", message);
  }

  #logNotConnected(): void {
    const instanceId = this.#connection?.id;
    console.warn("[WebSocketService] WebSocket not open. Messages queued.", instanceId);
    this.#log("WebSocket is not connected or network disconnect", {
      instanceId,
      sessionId: this.#sessionId,
      readyState: this.getReadyState(),
      networkConnected: networkInfoService.isNetworkConnected,
      queueLength: this.#queue.length,
    });
  }

  /**
   * Counts one clip as acknowledged and sends the next one. The acknowledged index doesn't matter,
   * as long as it isn't negative.
   */
  #handleClipAcknowledged(index: number): void {
    if (index < 0 || this.#sendingAudioChunksCount === 0) return;
    this.#sendingAudioChunksCount--;
    fireAndForget(this.processMessageQueue());
  }

  // Connection

  /**
   * Updates the user's credentials. If the token has changed, reconnects with the new one. If there
   * is no token, disconnects.
   */
  updateUserToken(user: WebSocketUserInfo): void {
    const hasChanged = user.token !== this.#user.token;
    this.#user = { ...user };
    if (!user.token) {
      this.disconnect();
      return;
    }
    if (hasChanged && this.#connection) this.reconnect();
  }

  /**
   * Reconnects if the connection has been idle for so long that the network may have dropped it.
   * Uses `Date.now()`, because `performance.now()` stops while the device sleeps. If the clock was
   * changed, the worst result is an unnecessary reconnect or upload.
   */
  replaceIdleConnection(): void {
    const connection = this.#connection;
    if (connection && Date.now() - connection.lastMessageTime > MAX_CONNECTION_IDLE_MS)
      this.reconnect();
  }

  /**
   * Reconnects if the connection is closed or the server hasn't acknowledged all clips of this
   * recording. Android may notice a dead connection only after minutes. Until then, every dictation
   * would have to be uploaded over HTTP.
   */
  replaceDeadConnection(sessionId: string): void {
    const isAlive = this.isConnected() && this.#sendingAudioChunksCount === 0;
    if (sessionId === this.#sessionId && !isAlive) this.reconnect();
  }

  reconnect(): void {
    this.disconnect();
    fireAndForget(this.connect());
  }

  /**
   * Connects to the server if there is no connection yet. Resolves when the WebSocket has been
   * created, but before it is open.
   */
  async connect(): Promise<void> {
    if (this.isConnected() || this.isConnecting() || !this.#user.token) return;
    this.#isCreatingConnection = true;
    try {
      if (this.#connection) this.disconnect();
      const url = await this.#createUrl();
      if (url) this.#openSocket(url);
    } catch (error) {
      console.warn("[WebSocketService] The connection can't be created:", getErrorName(error));
    } finally {
      this.#isCreatingConnection = false;
    }
  }

  /**
   * Returns the URL with the user's current credentials, or null if no user is signed in. If the
   * credentials change in the meantime, creates the URL again.
   */
  async #createUrl(): Promise<string | null> {
    while (this.#user.token) {
      const { userId, token } = this.#user;
      const { apiPath } = this.options;
      const url = await getTalvoranWebSocketUrl({ userId, token, apiPath }, 0);
      if (token === this.#user.token) return url;
    }
    return null;
  }

  #openSocket(url: string): void {
    const socket = new WebSocket(url);
    const connection = { id: uuidV4(), socket, sessionId: "", lastMessageTime: Date.now() };
    socket.onopen = () => this.#handleOpen();
    socket.onclose = (event) => this.#handleClose(connection, event);
    socket.onerror = ({ message }) => {
      // Don't log the event itself. It contains the socket, and the socket's URL contains the
      // user's credentials.
      console.error("[WebSocketService] WebSocket error event:", message);
      this.#log("WebSocket error event", { message });
    };
    socket.onmessage = ({ data }) => {
      connection.lastMessageTime = Date.now();
      this.#handleMessage(data);
    };
    this.#connection = connection;
  }

  disconnect(code = 1000, reason = CLIENT_CLOSE_REASON): void {
    const connection = this.#connection;
    if (!connection) return;
    this.#connection = null;
    const { socket } = connection;
    const isClosed = socket.readyState === TalvoranWebSocketReadyStateEnum.CLOSED;
    // Handle the close immediately instead of waiting for the event. Without a network, Android
    // reports the event only a minute later.
    socket.onclose = null;
    socket.close(code, reason);
    if (!isClosed) this.#handleClose(connection, { code, reason });
    // Stop sending the current recording, because the server can't continue it on a new connection.
    if (this.#isInUse(connection)) this.resetState();
  }

  #handleOpen(): void {
    this.#lastError = undefined;
    this.emit("onStateChange", this.state);
    this.emit("onOpen");
    this.#log("WebSocket open", "");
    fireAndForget(this.processMessageQueue());
  }

  #handleMessage(data: unknown): void {
    try {
      const { message, serverTime } = parseServerMessage(data);
      this.#log("WebSocket receive message", message);
      const { important_notification, received_audio_chunk_count } = message;
      if (important_notification) this.emit("onImportantNotification", important_notification);
      if (received_audio_chunk_count)
        this.#handleClipAcknowledged(received_audio_chunk_count.index);
      if (serverTime !== undefined) {
        fireAndForget(securityService.setAPIFetchTimeDiffByServerTime(serverTime));
      }
      this.emit("onReceiveMessage", message);
    } catch (error) {
      console.error("[WebSocketService] Error parsing message:", getErrorName(error));
      this.#log("WebSocket message parsing failed", data);
    }
  }

  #handleClose(connection: Connection, { code, reason }: { code: number; reason: string }): void {
    console.log(`[WebSocketService] Connection closed: ${code} - ${reason}`);
    this.emit("onClose", { code, reason });
    this.#log("WebSocket close", { code, reason });

    const serverReason = this.#parseCloseReason(reason);
    const serverTime = serverReason?.detail?.server_time;
    // The server rejects signatures if the device's clock is wrong, and includes its own time in
    // the close reason.
    if (isSignatureError(serverReason?.code) && serverTime) {
      if (this.#isInUse(connection)) this.resetState();
      fireAndForget(this.#correctClockAndReconnect(new Date(serverTime).getTime()));
      return;
    }
    // Ignore the close event of a replaced connection, unless the current recording was sent over
    // it.
    if (connection !== this.#connection && !this.#isInUse(connection)) return;
    const error = createCloseError(code, reason, serverReason);
    if (error) this.#recordError(error);
  }

  #isInUse(connection: Connection): boolean {
    return this.#sessionId !== "" && connection.sessionId === this.#sessionId;
  }

  #parseCloseReason(reason: string): ServerCloseReason | null {
    if (!reason || reason === CLIENT_CLOSE_REASON) return null;
    try {
      return parseCloseReason(reason);
    } catch {
      console.error("[WebSocketService] Error parsing close event reason:", reason);
      return null;
    }
  }

  async #correctClockAndReconnect(serverTime: number): Promise<void> {
    await securityService.setAPIFetchTimeDiffByServerTime(serverTime);
    const now = performance.now();
    if (now - this.#lastReconnectTime <= MIN_RECONNECT_INTERVAL_MS) return;
    if (this.isConnected() || this.isConnecting()) return;
    this.#lastReconnectTime = now;
    fireAndForget(this.connect());
  }

  #recordError(error: WebSocketErrorInfo): void {
    this.#lastError = error;
    this.emit("onStateChange", this.state);
    this.emit("onError", error);
    this.#log("WebSocket server error", error);
  }

  #log(type: string, content: unknown): void {
    this.emit("onLog", type, content);
  }
}

/**
 * Returns only the name of an error, for logs. The message may contain dictated text or the URL
 * with the user's credentials.
 */
const getErrorName = (error: unknown) => (error instanceof Error ? error.name : typeof error);

/**
 * Returns the error for a close event. Returns null if the app itself closed the connection, unless
 * it did so because the network was lost.
 */
function createCloseError(
  code: number,
  reason: string,
  serverReason: ServerCloseReason | null,
): WebSocketErrorInfo | null {
  const { MISSING_AUTH_PARAMS, USER_NOT_FOUND, AUTHENTICATION_ERROR, MAX_CONNECTIONS_REACHED } =
    TalvoranWebSocketServerErrorCodeEnum;
  if (serverReason?.code) {
    const authErrorCodes = [
      MISSING_AUTH_PARAMS,
      USER_NOT_FOUND,
      AUTHENTICATION_ERROR,
      MAX_CONNECTIONS_REACHED,
    ];
    const isAuthError = authErrorCodes.includes(serverReason.code);
    if (isAuthError || (serverReason.reason && !isSignatureError(serverReason.code))) {
      const detail = serverReason.reason || "Authentication error";
      // If the user has too many connections, the dictation can continue, because the recording can
      // be uploaded over HTTP.
      const needStop = serverReason.code !== MAX_CONNECTIONS_REACHED;
      return { eventCode: code, serverCode: serverReason.code, detail, needStop };
    }
  }
  if (code === 1000 && reason === CLIENT_CLOSE_REASON) return null;
  const isPoorConnection = POOR_CONNECTION_CLOSE_CODES.includes(code);
  const closeReason = reason || WEBSOCKET_CLOSE_REASONS[code] || "Unknown Error";
  return {
    eventCode: code,
    serverCode: TalvoranWebSocketServerErrorCodeEnum.UNKNOWN_ERROR,
    detail: isPoorConnection
      ? t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED)
      : `WebSocket connection closed: ${closeReason}`,
    // After a network problem, the dictation can continue, because the full recording is uploaded
    // when it ends. After a server error, the user sees the error immediately.
    needStop: !isPoorConnection,
  };
}

const isSignatureError = (code?: number) =>
  code === TalvoranWebSocketServerErrorCodeEnum.SIGNATURE_ERROR;
