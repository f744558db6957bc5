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
/** Limits the reconnects after a rejected signature, in case the corrected time is rejected, too. */
const MIN_RECONNECT_INTERVAL_MS = 10_000;
/**
 * Mobile networks may drop a connection that was silent for longer than this, without closing it.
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

/** A message or a clip that waits to be sent. `sessionId` is the `audioId` of its recording. */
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
   * The `audioId` of the last recording that was sent over this connection, in whole or in part.
   */
  sessionId: string;
  /** When the server last sent a message. Initially, when the connection was created. */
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
 * The WebSocket connection to the server, over which all recordings are sent, one after another.
 * Messages and clips wait in one queue and are sent in order. The number of unacknowledged clips is
 * limited.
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
  /**
   * Resolves when the native main thread has had time for touches. The next clip is sent only after
   * that.
   */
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
   * Returns whether the whole recording was sent, so that only the server's response is missing.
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
   * Returns the queue itself and not a copy, because callers change messages that weren't sent yet.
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
   * Sets the recording that is being sent, by its `audioId`. Queued messages and clips of other
   * recordings are discarded.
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
      // The running call may already have reached the end of the queue.
      this.#hasQueueChanged = true;
      return;
    }
    this.#isProcessingQueue = true;
    try {
      do {
        this.#hasQueueChanged = false;
        await this.#sendFromQueue();
      } while (this.#hasQueueChanged);
    } catch (error) {
      console.error("[WebSocketService] process message queue error:", error);
    } finally {
      this.#isProcessingQueue = false;
    }
  }

  async #sendFromQueue(): Promise<void> {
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
        // The server lacks a part of the recording now, so the full recording must be uploaded
        // instead.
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

  /** Counts one clip as acknowledged, whatever its index is, and sends the next one. */
  #handleClipAcknowledged(index: number): void {
    if (index < 0 || this.#sendingAudioChunksCount === 0) return;
    this.#sendingAudioChunksCount--;
    fireAndForget(this.processMessageQueue());
  }

  // Connection

  /**
   * Sets the user's credentials. If the token has changed, replaces the old connection, or closes
   * it if there is no new token.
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
   * Replaces a connection that the network may have dropped, so that the next dictation isn't sent
   * over a dead connection. The time is measured with `Date.now()`, because `performance.now()`
   * stops while the device sleeps. If the clock was set ahead, the worst result is an unnecessary
   * reconnect and one upload.
   */
  replaceIdleConnection(): void {
    const connection = this.#connection;
    if (connection && Date.now() - connection.lastMessageTime > MAX_CONNECTION_IDLE_MS)
      this.reconnect();
  }

  /**
   * Replaces the connection if the server hasn't received all clips of this recording. Devices
   * notice a dead connection only after minutes, and until then each dictation would have to wait
   * for its upload.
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
   * Opens a connection, if there is none. Resolves when the WebSocket was created, not when it is
   * open.
   */
  async connect(): Promise<void> {
    if (this.isConnected() || this.isConnecting() || !this.#user.token) return;
    this.#isCreatingConnection = true;
    try {
      if (this.#connection) this.disconnect();
      const url = await this.#createUrl();
      if (url) this.#open(url);
    } catch (error) {
      console.warn("[WebSocketService] The connection can't be created:", getErrorName(error));
    } finally {
      this.#isCreatingConnection = false;
    }
  }

  /**
   * Returns the URL with the user's current credentials, or null if no user is signed in. Starts
   * again if the credentials change in the meantime.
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

  #open(url: string): void {
    const socket = new WebSocket(url);
    const connection = { id: uuidV4(), socket, sessionId: "", lastMessageTime: Date.now() };
    socket.onopen = () => this.#handleOpen();
    socket.onclose = (event) => this.#handleClose(connection, event);
    socket.onerror = ({ message }) => {
      // Don't log the event itself. It refers to the socket, whose URL contains the user's
      // credentials.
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
    // Without a network, the server can't confirm the close, and Android reports it only a minute
    // later. So the close is handled immediately.
    socket.onclose = null;
    socket.close(code, reason);
    if (!isClosed) this.#handleClose(connection, { code, reason });
    // On a new connection, the server doesn't know the part of the recording that was already sent.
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
    // The server rejects signatures if the device's clock is wrong, and then sends its own time.
    if (isSignatureError(serverReason?.code) && serverTime) {
      if (this.#isInUse(connection)) this.resetState();
      fireAndForget(this.#correctClockAndReconnect(new Date(serverTime).getTime()));
      return;
    }
    // The close of a replaced connection matters only if the current recording was sent over it.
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
 * Returns only the name of an error. Its message may contain the URL with the user's credentials,
 * or dictated text.
 */
const getErrorName = (error: unknown) => (error instanceof Error ? error.name : typeof error);

/** Returns the error for a close event, or null if the app itself closed the connection. */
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
      // If the server has too many connections, the recording can still be uploaded.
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
    needStop: !isPoorConnection,
  };
}

const isSignatureError = (code?: number) =>
  code === TalvoranWebSocketServerErrorCodeEnum.SIGNATURE_ERROR;
