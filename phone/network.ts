/**
 * Types of the messages between the apps' `fetch` and `WebSocket` and the Node process, which sends
 * the actual requests.
 */
import type { FormDataFile } from "../src/foundation/native/network";

export type FormPart = { name: string; value: string | FormDataFile };

export interface HttpRequest {
  method: string;
  url: string;
  headers: [name: string, value: string][];
  /** An array for multipart forms. */
  body: string | FormPart[] | null;
}

/** An event of the request or socket with this `id`, which the app has chosen. */
export type NetworkEvent = { id: number } & (
  | {
      type: "reply";
      status: number;
      statusText: string;
      headers: [name: string, value: string][];
      body: Uint8Array<ArrayBuffer>;
    }
  | { type: "failed" }
  | { type: "open" }
  | { type: "message"; data: string | Uint8Array }
  | { type: "close"; code: number; reason: string }
);

export interface NetworkModuleSpec {
  request(id: number, request: HttpRequest): void;
  openSocket(id: number, url: string): void;
  send(id: number, data: string | Uint8Array): void;
  /**
   * Closes the open socket with this ID, using `code` and `reason`. Also aborts a request or a
   * socket that is still connecting.
   */
  close(id: number, code?: number, reason?: string): void;
  setOnline(online: boolean): void;
}

/**
 * Returns the part of a network call that may be logged: method and address, but no headers, query
 * or content.
 */
export function redactNetworkCall(args: unknown[]): unknown {
  const [id, requestOrUrl] = args;
  const request = typeof requestOrUrl === "object" ? (requestOrUrl as HttpRequest | null) : null;
  const url = request?.url ?? requestOrUrl;
  const address = typeof url === "string" && /^(http|ws)s?:/.test(url) ? url.split("?")[0] : null;
  return { id, ...(request && { method: request.method }), ...(address && { address }) };
}
