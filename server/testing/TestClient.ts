import { once } from "node:events";
import { WebSocket } from "ws";
import { APP_VERSION_HEADER, PAYLOAD_FIELDS, PAYLOAD_HEADER } from "../../src/foundation/protocol";
import { aesJsonEncrypt, sha1Encrypt } from "../crypto";
import type { JsonRecord } from "../json";
import { convertHexToString, VOICE_SOCKET_ROUTE } from "../RequestVerifier";
import type { ServerMessage } from "../ServerControl";
import { loadServerKeys } from "../serverKeys";
import type { TalvoranServer } from "../startTalvoranServer";

const APP_VERSION = "0.1.0";

/** Options that make a request invalid on purpose. */
interface RequestFaults {
  token?: string;
  /** Difference between the device's clock and the server's clock, in milliseconds. */
  clockOffsetMs?: number;
  signature?: string;
  payload?: string;
}

export interface ApiResponse {
  status: number;
  headers: Headers;
  body: { status: string; message: string; data: JsonRecord } & JsonRecord;
}

/** Sends requests to the server for a signed-in user, in the same way as the apps. */
export class TestClient {
  readonly #keys = loadServerKeys();
  readonly account: ReturnType<TalvoranServer["signIn"]>;

  constructor(
    private readonly server: TalvoranServer,
    readonly email = "someone@example.com",
  ) {
    this.account = server.signIn({ email });
  }

  get(path: string): Promise<ApiResponse> {
    return this.#sendRequest("GET", path);
  }

  post(path: string, body: unknown = {}, faults: RequestFaults = {}): Promise<ApiResponse> {
    return this.#sendRequest("POST", path, body, faults);
  }

  async openSocket(faults: RequestFaults = {}): Promise<TestSocket> {
    const { t, s } = this.#createSignature(VOICE_SOCKET_ROUTE, faults);
    const credentials = { token: faults.token ?? this.account.refresh_token, s, t, d: "device" };
    const encrypted = faults.payload ?? aesJsonEncrypt(credentials, this.#keys.default);
    const query = new URLSearchParams({ v: APP_VERSION, t: encrypted, m: "0" });
    const socket = new TestSocket(
      `${this.server.url.replace("http", "ws")}${VOICE_SOCKET_ROUTE}?${query}`,
    );
    await socket.opened;
    return socket;
  }

  async #sendRequest(method: string, path: string, body?: unknown, faults: RequestFaults = {}) {
    const { t, s } = this.#createSignature(path.replace(/\?.*/, ""), faults);
    const payload = Object.fromEntries(
      Object.entries(PAYLOAD_FIELDS).map(([name, text]) => [
        name === "CLIENT_MARKER" ? text : convertHexToString(text),
        name === "REQ_TIME" ? t : name === "SIGNATURE" ? s : "",
      ]),
    );
    const isForm = body instanceof FormData;
    const response = await fetch(this.server.url + path, {
      method,
      headers: {
        ...(isForm ? {} : { "Content-Type": "application/json" }),
        Authorization: `Bearer ${faults.token ?? this.account.refresh_token}`,
        [convertHexToString(APP_VERSION_HEADER)]: APP_VERSION,
        [convertHexToString(PAYLOAD_HEADER)]:
          faults.payload ?? aesJsonEncrypt(payload, this.#keys.request),
      },
      body: isForm || typeof body === "string" ? body : JSON.stringify(body),
    });
    return { status: response.status, headers: response.headers, body: await response.json() };
  }

  #createSignature(path: string, { clockOffsetMs = 0, signature }: RequestFaults) {
    const t = this.server.control.now() + clockOffsetMs;
    const text = `${t}:${APP_VERSION}:${path}:${this.account.user_id}`;
    return { t, s: signature ?? sha1Encrypt(text, `${t}:${this.#keys.signature}`) };
  }
}

/** A WebSocket that stores the server's messages until the test reads them. */
export class TestSocket {
  readonly socket: WebSocket;
  readonly opened: Promise<unknown>;
  readonly closed: Promise<{ code: number; reason: string }>;
  readonly messages: ServerMessage[] = [];
  #onMessage: () => void = () => {};

  constructor(url: string) {
    this.socket = new WebSocket(url);
    this.opened = once(this.socket, "open");
    this.closed = once(this.socket, "close").then(([code, reason]) => ({
      code,
      reason: String(reason),
    }));
    this.socket.on("message", (data) => {
      this.messages.push(JSON.parse(String(data)));
      this.#onMessage();
    });
  }

  /** Waits for the next message of this kind, and discards the messages before it. */
  async waitForMessage(kind: string): Promise<JsonRecord> {
    for (;;) {
      const message = this.messages.shift();
      if (message?.K === kind) return message.V;
      if (!message) {
        await new Promise<void>((resolve) => {
          this.#onMessage = resolve;
        });
      }
    }
  }

  send(message: JsonRecord): void {
    this.socket.send(JSON.stringify(message));
  }

  /** Sends all messages of a dictation. The test can read the responses with `waitForMessage`. */
  sendDictation(
    audioId: string,
    clips: Buffer[],
    modeConfig: JsonRecord = { mode: "transcript" },
    audio_context: JsonRecord = {},
  ): void {
    this.send({ type: "start_audio", audio_id: audioId, audio_context });
    this.send({ type: "set_mode_config", audio_id: audioId, ...modeConfig });
    for (const clip of clips) this.sendClip(audioId, clip);
    this.send({ type: "end_audio", audio_id: audioId });
  }

  sendClip(audioId: string, clip: Buffer, size = clip.length): void {
    this.send({ type: "set_audio_chunk_info", audio_id: audioId, size });
    this.socket.send(clip);
  }
}
