import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { type WebSocket, WebSocketServer } from "ws";
import { TalvoranWebSocketServerErrorCodeEnum as Code } from "../../src/foundation/protocol";
import { addressOf } from "../addressOf";
import type { Control, ServerMessage } from "../Control";
import { type Verifier, VOICE_SOCKET } from "../Verifier";
import type { Dictation } from "./Dictation";
import { VoiceConnection } from "./VoiceConnection";

const LARGEST_FRAME = 1024 ** 2;
const MOST_CONNECTIONS = 10;

export type Say = (line: string) => void;

/** The sockets of all phones, by account. */
export class VoiceSockets {
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: LARGEST_FRAME });
  readonly #open = new Map<WebSocket, string>();

  constructor(
    private readonly verifier: Verifier,
    private readonly dictation: Dictation,
    private readonly control: Control,
    private readonly say: Say,
  ) {}

  accept(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    this.#server.handleUpgrade(request, socket, head, (client) => {
      // A frame that is too large or broken closes the socket by itself.
      client.on("error", () => {});
      void this.#serve(client, addressOf(request).searchParams);
    });
  }

  send(account: string, messages: ServerMessage[]): void {
    for (const client of this.#of(account)) {
      for (const message of messages) client.send(JSON.stringify(message));
    }
  }

  /** Without a code the connection is cut. */
  close(account: string, code?: number, reason?: string): void {
    for (const client of this.#of(account)) {
      if (code) client.close(code, reason);
      else client.terminate();
    }
  }

  accountIsGone(account: string): void {
    for (const client of this.#of(account)) {
      refuse(client, Code.USER_NOT_FOUND, "This account no longer exists");
    }
  }

  closeAll(): void {
    for (const client of this.#server.clients) client.terminate();
  }

  /** The connection is open before it is judged: phones take a refused one for a poor network. */
  async #serve(client: WebSocket, query: URLSearchParams): Promise<void> {
    const { account, payload, signature, clockIsOff } = this.verifier.socket(query);
    const entry = { path: VOICE_SOCKET, status: null, user_id: account, signature, payload };
    this.control.record(entry);
    const rule = this.control.take(VOICE_SOCKET, "open");
    if (rule?.delay) {
      // What the phone sends meanwhile is read afterwards.
      client.pause();
      await wait(rule.delay);
      client.resume();
    }
    if (rule?.drop) return client.terminate();
    if (rule?.close) return client.close(rule.close.code, rule.close.reason);

    if (signature === "missing") {
      return refuse(client, Code.MISSING_AUTH_PARAMS, "Sign in to continue");
    }
    if (account && clockIsOff) {
      const detail = { server_time: this.control.now() };
      return refuse(client, Code.SIGNATURE_ERROR, "The clock is off", detail);
    }
    if (!account || signature === "wrong") {
      return refuse(client, Code.AUTHENTICATION_ERROR, "Sign in to continue");
    }
    if (this.#of(account).length >= MOST_CONNECTIONS) {
      return refuse(client, Code.MAX_CONNECTIONS_REACHED, "Too many phones are connected");
    }
    this.#open.set(client, account);
    client.on("close", (code) => {
      this.#open.delete(client);
      this.say(`socket closed ${code}`);
    });
    this.say("socket opened");
    this.dictation.recogniser.warmUp();
    new VoiceConnection(client, account, this.dictation, this.control, this.say);
    for (const message of rule?.send ?? []) client.send(JSON.stringify(message));
  }

  #of(account: string): WebSocket[] {
    return [...this.#open].filter(([, owner]) => owner === account).map(([client]) => client);
  }
}

function refuse(client: WebSocket, code: Code, reason: string, detail = {}): void {
  client.close(code, JSON.stringify({ code, reason, detail }));
}
