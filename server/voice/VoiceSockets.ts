import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { type WebSocket, WebSocketServer } from "ws";
import { TalvoranWebSocketServerErrorCodeEnum as Code } from "../../src/foundation/protocol";
import { getRequestUrl } from "../getRequestUrl";
import { type RequestVerifier, VOICE_SOCKET_ROUTE } from "../RequestVerifier";
import type { ServerControl, ServerMessage } from "../ServerControl";
import type { DictationService } from "./DictationService";
import { VoiceConnection } from "./VoiceConnection";

const MAX_FRAME_BYTES = 1024 ** 2;
const MAX_CONNECTIONS_PER_ACCOUNT = 10;

export type LogFunction = (line: string) => void;

/** Manages the voice WebSocket connections of all accounts. */
export class VoiceSockets {
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES });
  readonly #accountIds = new Map<WebSocket, string>();

  constructor(
    private readonly verifier: RequestVerifier,
    private readonly dictation: DictationService,
    private readonly control: ServerControl,
    private readonly log: LogFunction,
  ) {}

  handleUpgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    this.#server.handleUpgrade(request, socket, head, (client) => {
      // Ignore errors caused by invalid or oversized frames, because `ws` closes the connection
      // itself.
      client.on("error", () => {});
      void this.#startConnection(client, getRequestUrl(request).searchParams);
    });
  }

  sendMessages(accountId: string, messages: ServerMessage[]): void {
    for (const client of this.#findClients(accountId)) {
      for (const message of messages) client.send(JSON.stringify(message));
    }
  }

  /**
   * Closes the account's connections with this close code. If `code` is undefined, drops them
   * without a close frame.
   */
  closeConnections(accountId: string, code?: number, reason?: string): void {
    for (const client of this.#findClients(accountId)) {
      if (code) client.close(code, reason);
      else client.terminate();
    }
  }

  closeForDeletedAccount(accountId: string): void {
    for (const client of this.#findClients(accountId)) {
      closeWithReason(client, Code.USER_NOT_FOUND, "This account no longer exists");
    }
  }

  closeAllConnections(): void {
    for (const client of this.#server.clients) client.terminate();
  }

  /**
   * Checks the credentials only after accepting the connection, because the apps would mistake a
   * rejected connection for a network problem.
   */
  async #startConnection(client: WebSocket, query: URLSearchParams): Promise<void> {
    const { accountId, payload, signature, hasClockSkew } = this.verifier.verifySocket(query);
    const entry = {
      path: VOICE_SOCKET_ROUTE,
      status: null,
      user_id: accountId,
      signature,
      payload,
    };
    this.control.addLogEntry(entry);
    const rule = this.control.consumeRule(VOICE_SOCKET_ROUTE, "open");
    if (rule?.delay) {
      // Pause the socket, so that messages are handled only after the delay.
      client.pause();
      await wait(rule.delay);
      client.resume();
    }
    if (rule?.drop) return client.terminate();
    if (rule?.close) return client.close(rule.close.code, rule.close.reason);

    if (signature === "missing") {
      return closeWithReason(client, Code.MISSING_AUTH_PARAMS, "Sign in to continue");
    }
    if (accountId && hasClockSkew) {
      const detail = { server_time: this.control.now() };
      return closeWithReason(client, Code.SIGNATURE_ERROR, "The device's clock is wrong", detail);
    }
    if (!accountId || signature === "wrong") {
      return closeWithReason(client, Code.AUTHENTICATION_ERROR, "Sign in to continue");
    }
    if (this.#findClients(accountId).length >= MAX_CONNECTIONS_PER_ACCOUNT) {
      return closeWithReason(
        client,
        Code.MAX_CONNECTIONS_REACHED,
        "Too many devices are connected",
      );
    }
    this.#accountIds.set(client, accountId);
    client.on("close", (code) => {
      this.#accountIds.delete(client);
      this.log(`socket closed ${code}`);
    });
    this.log("socket opened");
    this.dictation.recogniserPool.warmUp();
    new VoiceConnection(client, accountId, this.dictation, this.control, this.log);
    for (const message of rule?.send ?? []) client.send(JSON.stringify(message));
  }

  #findClients(accountId: string): WebSocket[] {
    return [...this.#accountIds]
      .filter(([, ownerId]) => ownerId === accountId)
      .map(([client]) => client);
  }
}

function closeWithReason(client: WebSocket, code: Code, reason: string, detail = {}): void {
  client.close(code, JSON.stringify({ code, reason, detail }));
}
