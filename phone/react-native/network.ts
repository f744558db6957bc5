/** `fetch`, `FormData` and `WebSocket` as React Native has them, over the phone's process. */
import type * as contract from "../../src/foundation/native/network";
import type { FormPart, HttpRequest, NetworkEvent, NetworkModuleSpec } from "../network";
import { bridge } from "./bridge";
import { DeviceEventEmitter } from "./system";
import { whenResumed } from "./timers";

type Listener = (event: NetworkEvent) => void;
type Reply = Extract<NetworkEvent, { type: "reply" }>;

const open = new Map<number, Listener>();
let last = 0;

DeviceEventEmitter.addListener("network", (event: NetworkEvent) => {
  const listener = open.get(event.id);
  if (event.type !== "open" && event.type !== "message") open.delete(event.id);
  listener?.(event);
});

/** What the process refuses to begin has failed like everything else. */
function begin<Operation extends "request" | "openSocket">(
  operation: Operation,
  target: Parameters<NetworkModuleSpec[Operation]>[1],
  listener: Listener,
): number {
  const id = ++last;
  open.set(id, listener);
  call(operation, id, target).catch(() => {
    open.delete(id);
    listener({ id, type: "failed" });
  });
  return id;
}

function call(operation: keyof NetworkModuleSpec, ...args: unknown[]): Promise<unknown> {
  return bridge?.call("NetworkModule", operation, args) ?? Promise.reject(new Error("No phone."));
}

export class FormData implements contract.FormData {
  readonly parts: FormPart[] = [];

  append(name: string, value: string | contract.FilePart): void {
    this.parts.push({ name, value: typeof value === "object" ? value : String(value) });
  }
}

export async function fetch(url: string, options: contract.FetchOptions = {}): Promise<Response> {
  const { method = "GET", headers, body = null, signal } = options;
  const request: HttpRequest = {
    method: method.toUpperCase(),
    url: String(url),
    headers: [...new Headers(headers)],
    body: body instanceof FormData ? body.parts : (body as string | null),
  };
  const reply = await new Promise<Reply>((resolve, reject) => {
    const aborted = () => reject(new DOMException("Aborted", "AbortError"));
    if (signal?.aborted) {
      aborted();
      return;
    }
    const abort = () => {
      open.delete(id);
      void call("close", id);
      aborted();
    };
    const id = begin("request", request, (event) => {
      signal?.removeEventListener("abort", abort);
      // React Native answers by a timer.
      whenResumed(() => {
        if (event.type === "reply") resolve(event);
        else reject(new TypeError("Network request failed"));
      });
    });
    signal?.addEventListener("abort", abort);
  });
  return toResponse(request.url, reply);
}

function toResponse(url: string, reply: Reply): Response {
  const { status, statusText, headers } = reply;
  const hasBody = ![204, 205, 304].includes(status);
  const response = new Response(hasBody ? reply.body : null, { status, statusText, headers });
  Object.defineProperty(response, "url", { value: url });
  return response;
}

export class WebSocket extends EventTarget implements contract.WebSocket {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSING = 2;
  static readonly CLOSED = 3;

  onopen: contract.WebSocket["onopen"] = null;
  onmessage: contract.WebSocket["onmessage"] = null;
  onerror: contract.WebSocket["onerror"] = null;
  onclose: contract.WebSocket["onclose"] = null;

  readyState = WebSocket.CONNECTING as number;
  readonly #id: number;

  constructor(readonly url: string) {
    super();
    this.#id = begin("openSocket", url, (event) => this.#receive(event));
  }

  send(data: string | Uint8Array): void {
    if (this.readyState === WebSocket.CONNECTING) throw new Error("INVALID_STATE_ERR");
    if (this.readyState === WebSocket.OPEN) void call("send", this.#id, data);
  }

  /** The event tells this code and reason, not what the other side makes of them. */
  close(code = 1000, reason = ""): void {
    if (this.readyState >= WebSocket.CLOSING) return;
    const isOpen = this.readyState === WebSocket.OPEN;
    this.readyState = WebSocket.CLOSING;
    // As on Android, one that still connects does not hear of it.
    if (!isOpen) return;
    open.delete(this.#id);
    const closed = () => this.#closed(code, reason);
    call("close", this.#id, code, reason).then(closed, closed);
  }

  #receive(event: NetworkEvent): void {
    switch (event.type) {
      case "open":
        this.readyState = WebSocket.OPEN;
        this.#tell("open");
        return;
      case "message":
        this.#tell("message", { data: event.data });
        return;
      case "close":
        this.#closed(event.code, event.reason);
        return;
      case "failed":
        this.#tell("error");
        this.#closed(1006, "");
    }
  }

  #closed(code: number, reason: string): void {
    this.readyState = WebSocket.CLOSED;
    this.#tell("close", { code, reason });
  }

  #tell(type: "open" | "message" | "error" | "close", details = {}): void {
    const event = Object.assign(new Event(type), details);
    this.dispatchEvent(event);
    this[`on${type}`]?.(event as never);
  }
}
