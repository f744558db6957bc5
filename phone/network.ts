/** What crosses between the apps' `fetch` and `WebSocket` and the phone's process, which has the network. */
import type { FormDataFile } from "../src/foundation/native/network";

export type FormPart = { name: string; value: string | FormDataFile };

export interface HttpRequest {
  method: string;
  url: string;
  headers: [name: string, value: string][];
  /** A list is a form. */
  body: string | FormPart[] | null;
}

/** Answers carry the id that the app has given to its request or socket. */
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
  /** Ends a socket with a code and reason, or whatever runs under that id without. */
  close(id: number, code?: number, reason?: string): void;
  setOnline(online: boolean): void;
}

/** What the phone's log keeps of a call: where to, without credentials and content. */
export function redactNetworkCall(args: unknown[]): unknown {
  const [id, requestOrUrl] = args;
  const request = typeof requestOrUrl === "object" ? (requestOrUrl as HttpRequest | null) : null;
  const url = request?.url ?? requestOrUrl;
  const address = typeof url === "string" && /^(http|ws)s?:/.test(url) ? url.split("?")[0] : null;
  return { id, ...(request && { method: request.method }), ...(address && { address }) };
}
