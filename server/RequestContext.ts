import type { IncomingMessage, ServerResponse } from "node:http";
import {
  APP_VERSION_HEADER,
  BROWSER_MAJOR_HEADER,
  BROWSER_NAME_HEADER,
  BROWSER_VERSION_HEADER,
  PAYLOAD_HEADER,
} from "../src/foundation/protocol";
import type { ApiError } from "./ApiError";
import { addressOf } from "./addressOf";
import type { Reply } from "./calls";
import type { Page } from "./pages";
import { readBody } from "./readBody";
import { textOf } from "./Verifier";

const OWN_HEADERS = [
  BROWSER_NAME_HEADER,
  BROWSER_VERSION_HEADER,
  BROWSER_MAJOR_HEADER,
  APP_VERSION_HEADER,
  PAYLOAD_HEADER,
].map(textOf);

/** One request and its reply. */
export class RequestContext {
  readonly method: string;
  readonly path: string;
  readonly query: URLSearchParams;
  received = 0;
  sent = 0;

  constructor(
    readonly request: IncomingMessage,
    readonly response: ServerResponse,
    now: () => number,
  ) {
    this.method = request.method ?? "GET";
    const { pathname, searchParams } = addressOf(request);
    this.path = pathname;
    this.query = searchParams;
    // Phones set their clocks by it.
    response.setHeader("Date", new Date(now()).toUTCString());
    response.setHeader("Cache-Control", "no-store");
    response.setHeader("Vary", "Origin");
  }

  async read(limit: number): Promise<Buffer | null> {
    const bytes = await readBody(this.request, limit);
    this.received = bytes?.length ?? limit;
    return bytes;
  }

  allowOrigin(): void {
    const { origin } = this.request.headers;
    if (origin) this.response.setHeader("Access-Control-Allow-Origin", origin);
    this.response.setHeader("Access-Control-Expose-Headers", "Date");
  }

  preflight(): void {
    const allowed = ["Authorization", "Content-Type", ...OWN_HEADERS].join(", ");
    this.response.setHeader("Access-Control-Allow-Methods", "GET, POST");
    this.response.setHeader("Access-Control-Allow-Headers", allowed);
    this.response.setHeader("Access-Control-Max-Age", "7200");
    this.response.writeHead(204).end();
  }

  succeed(reply: Reply): void {
    this.send(200, { status: "OK", data: {}, message: "", ...reply });
  }

  refuse({ status, message, data }: ApiError): void {
    this.send(status, { status: "ERROR", data, message });
  }

  /** What a test wants instead of an answer. */
  replace(status: number, body: unknown = "", type = "application/json"): void {
    this.#end(status, type, typeof body === "string" ? body : JSON.stringify(body));
  }

  /** The sign-in page sends credentials to the page around its frame, which must be the simulator's. */
  show({ html, nonce }: Page, simulatorPort?: number): void {
    const policy = `default-src 'none'; connect-src 'self'; style-src 'nonce-${nonce}'; script-src 'nonce-${nonce}'`;
    const simulator = simulatorPort
      ? `http://localhost:${simulatorPort} http://127.0.0.1:${simulatorPort}`
      : "'none'";
    this.response.setHeader("Content-Security-Policy", `${policy}; frame-ancestors ${simulator}`);
    this.#end(200, "text/html; charset=utf-8", html);
  }

  send(status: number, body: unknown): void {
    this.#end(status, "application/json; charset=utf-8", JSON.stringify(body));
  }

  #end(status: number, type: string, text: string): void {
    if (this.response.headersSent || this.response.destroyed) return;
    this.sent = Buffer.byteLength(text);
    this.response
      .writeHead(status, { "Content-Type": type, "Content-Length": this.sent })
      .end(text);
  }
}
