import { once } from "node:events";
import { WebSocket } from "ws";
import { APP_VERSION_HEADER, PAYLOAD_FIELDS, PAYLOAD_HEADER } from "../../src/foundation/protocol";
import type { ServerMessage } from "../Control";
import { aesJsonEncrypt, sha1Encrypt } from "../crypto";
import type { JsonRecord } from "../json";
import { serverKeys } from "../serverKeys";
import type { TalvoranServer } from "../startTalvoranServer";
import { textOf, VOICE_SOCKET } from "../Verifier";

const VERSION = "0.1.0";

/** What a test makes wrong on purpose. */
interface Faults {
  token?: string;
  /** Milliseconds by which the phone's clock is off. */
  late?: number;
  signature?: string;
  payload?: string;
}

export interface AppReply {
  status: number;
  headers: Headers;
  body: { status: string; message: string; data: JsonRecord } & JsonRecord;
}

/** Speaks to the server as the apps do, for a signed-in account. */
export class SignedApp {
  readonly #keys = serverKeys();
  readonly account: ReturnType<TalvoranServer["signIn"]>;

  constructor(
    private readonly server: TalvoranServer,
    readonly email = "someone@example.com",
  ) {
    this.account = server.signIn({ email });
  }

  get(path: string): Promise<AppReply> {
    return this.#fetch("GET", path);
  }

  post(path: string, body: unknown = {}, faults: Faults = {}): Promise<AppReply> {
    return this.#fetch("POST", path, body, faults);
  }

  async socket(faults: Faults = {}): Promise<TestSocket> {
    const { t, s } = this.#sign(VOICE_SOCKET, faults);
    const credential = { token: faults.token ?? this.account.refresh_token, s, t, d: "device" };
    const sealed = faults.payload ?? aesJsonEncrypt(credential, this.#keys.default);
    const query = new URLSearchParams({ v: VERSION, t: sealed, m: "0" });
    const socket = new TestSocket(
      `${this.server.url.replace("http", "ws")}${VOICE_SOCKET}?${query}`,
    );
    await socket.opened;
    return socket;
  }

  async #fetch(method: string, path: string, body?: unknown, faults: Faults = {}) {
    const { t, s } = this.#sign(path.replace(/\?.*/, ""), faults);
    const payload = Object.fromEntries(
      Object.entries(PAYLOAD_FIELDS).map(([name, text]) => [
        name === "CLIENT_MARKER" ? text : textOf(text),
        name === "REQ_TIME" ? t : name === "SIGNATURE" ? s : "",
      ]),
    );
    const isForm = body instanceof FormData;
    const reply = await fetch(this.server.url + path, {
      method,
      headers: {
        ...(isForm ? {} : { "Content-Type": "application/json" }),
        Authorization: `Bearer ${faults.token ?? this.account.refresh_token}`,
        [textOf(APP_VERSION_HEADER)]: VERSION,
        [textOf(PAYLOAD_HEADER)]: faults.payload ?? aesJsonEncrypt(payload, this.#keys.request),
      },
      body: isForm || typeof body === "string" ? body : JSON.stringify(body),
    });
    return { status: reply.status, headers: reply.headers, body: await reply.json() };
  }

  #sign(path: string, { late = 0, signature }: Faults) {
    const t = this.server.control.now() + late;
    const text = `${t}:${VERSION}:${path}:${this.account.user_id}`;
    return { t, s: signature ?? sha1Encrypt(text, `${t}:${this.#keys.signature}`) };
  }
}

/** Keeps what the server says until the test asks for it. */
export class TestSocket {
  readonly socket: WebSocket;
  readonly opened: Promise<unknown>;
  readonly closed: Promise<{ code: number; reason: string }>;
  readonly messages: ServerMessage[] = [];
  #arrived: () => void = () => {};

  constructor(url: string) {
    this.socket = new WebSocket(url);
    this.opened = once(this.socket, "open");
    this.closed = once(this.socket, "close").then(([code, reason]) => ({
      code,
      reason: String(reason),
    }));
    this.socket.on("message", (data) => {
      this.messages.push(JSON.parse(String(data)));
      this.#arrived();
    });
  }

  /** The next message of this kind; what came before it is dropped. */
  async next(kind: string): Promise<JsonRecord> {
    for (;;) {
      const message = this.messages.shift();
      if (message?.K === kind) return message.V;
      if (!message) {
        await new Promise<void>((resolve) => {
          this.#arrived = resolve;
        });
      }
    }
  }

  send(message: JsonRecord): void {
    this.socket.send(JSON.stringify(message));
  }

  /** Sends a whole dictation; the answer comes with `next`. */
  dictate(
    audioId: string,
    clips: Buffer[],
    mode: JsonRecord = { mode: "transcript" },
    audio_context: JsonRecord = {},
  ): void {
    this.send({ type: "start_audio", audio_id: audioId, audio_context });
    this.send({ type: "set_mode_config", audio_id: audioId, ...mode });
    for (const clip of clips) this.clip(audioId, clip);
    this.send({ type: "end_audio", audio_id: audioId });
  }

  clip(audioId: string, clip: Buffer, size = clip.length): void {
    this.send({ type: "set_audio_chunk_info", audio_id: audioId, size });
    this.socket.send(clip);
  }
}
