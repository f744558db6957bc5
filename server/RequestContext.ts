import type { IncomingMessage, ServerResponse } from "node:http";
import {
  APP_VERSION_HEADER,
  BROWSER_MAJOR_HEADER,
  BROWSER_NAME_HEADER,
  BROWSER_VERSION_HEADER,
  PAYLOAD_HEADER,
} from "../src/foundation/protocol";
import type { ApiError } from "./ApiError";
import { getRequestUrl } from "./getRequestUrl";
import type { HtmlPage } from "./pages";
import { convertHexToString } from "./RequestVerifier";
import type { RouteResult } from "./RouteHandler";
import { readBody } from "./readBody";

const APP_HEADERS = [
  BROWSER_NAME_HEADER,
  BROWSER_VERSION_HEADER,
  BROWSER_MAJOR_HEADER,
  APP_VERSION_HEADER,
  PAYLOAD_HEADER,
].map(convertHexToString);

/** An HTTP request and its response. */
export class RequestContext {
  readonly method: string;
  readonly path: string;
  readonly query: URLSearchParams;
  receivedBytes = 0;
  sentBytes = 0;

  constructor(
    readonly request: IncomingMessage,
    readonly response: ServerResponse,
    now: () => number,
  ) {
    this.method = request.method ?? "GET";
    const { pathname, searchParams } = getRequestUrl(request);
    this.path = pathname;
    this.query = searchParams;
    // The apps read the server's time from this header, to detect and correct a wrong device clock.
    response.setHeader("Date", new Date(now()).toUTCString());
    response.setHeader("Cache-Control", "no-store");
    response.setHeader("Vary", "Origin");
  }

  async readBody(limit: number): Promise<Buffer | null> {
    const bytes = await readBody(this.request, limit);
    this.receivedBytes = bytes?.length ?? limit;
    return bytes;
  }

  setCorsHeaders(): void {
    const { origin } = this.request.headers;
    if (origin) this.response.setHeader("Access-Control-Allow-Origin", origin);
    this.response.setHeader("Access-Control-Expose-Headers", "Date");
  }

  sendPreflightResponse(): void {
    const allowedHeaders = ["Authorization", "Content-Type", ...APP_HEADERS].join(", ");
    this.response.setHeader("Access-Control-Allow-Methods", "GET, POST");
    this.response.setHeader("Access-Control-Allow-Headers", allowedHeaders);
    this.response.setHeader("Access-Control-Max-Age", "7200");
    this.response.writeHead(204).end();
  }

  sendSuccess(result: RouteResult): void {
    this.sendJson(200, { status: "OK", data: {}, message: "", ...result });
  }

  sendError({ status, message, data }: ApiError): void {
    this.sendJson(status, { status: "ERROR", data, message });
  }

  /** Sends the response that a test has defined in a `ResponseRule`. */
  sendRuleResponse(status: number, body: unknown = "", type = "application/json"): void {
    this.#sendResponse(status, type, typeof body === "string" ? body : JSON.stringify(body));
  }

  /**
   * Sends an HTML page. Only the simulator may embed it in an iframe, because the sign-in page
   * posts the user's credentials to its parent window.
   */
  sendPage({ html, nonce }: HtmlPage, simulatorPort?: number): void {
    const policy = `default-src 'none'; connect-src 'self'; style-src 'nonce-${nonce}'; script-src 'nonce-${nonce}'`;
    const frameAncestors = simulatorPort
      ? `http://localhost:${simulatorPort} http://127.0.0.1:${simulatorPort}`
      : "'none'";
    this.response.setHeader(
      "Content-Security-Policy",
      `${policy}; frame-ancestors ${frameAncestors}`,
    );
    this.#sendResponse(200, "text/html; charset=utf-8", html);
  }

  sendJson(status: number, body: unknown): void {
    this.#sendResponse(status, "application/json; charset=utf-8", JSON.stringify(body));
  }

  #sendResponse(status: number, type: string, text: string): void {
    if (this.response.headersSent || this.response.destroyed) return;
    this.sentBytes = Buffer.byteLength(text);
    this.response
      .writeHead(status, { "Content-Type": type, "Content-Length": this.sentBytes })
      .end(text);
  }
}
