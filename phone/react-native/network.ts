/**
 * React Native's `fetch`, `FormData` and `WebSocket`. The Node process sends the actual requests.
 */
import type * as contract from "../../src/foundation/native/network";
import type { FormPart, HttpRequest, NetworkEvent, NetworkModuleSpec } from "../network";
import { bridge } from "./bridge";
import { DeviceEventEmitter } from "./system";
import { runWhenResumed } from "./timers";

type NetworkListener = (event: NetworkEvent) => void;
type HttpResponse = Extract<NetworkEvent, { type: "reply" }>;

const networkListeners = new Map<number, NetworkListener>();
let lastId = 0;

DeviceEventEmitter.addListener("network", (event: NetworkEvent) => {
  const listener = networkListeners.get(event.id);
  if (event.type !== "open" && event.type !== "message") networkListeners.delete(event.id);
  listener?.(event);
});

/**
 * Starts a request or opens a socket. If the Node process rejects the call, reports a failed
 * connection.
 */
function startConnection<Operation extends "request" | "openSocket">(
  operation: Operation,
  requestOrUrl: Parameters<NetworkModuleSpec[Operation]>[1],
  listener: NetworkListener,
): number {
  const id = ++lastId;
  networkListeners.set(id, listener);
  callNetworkModule(operation, id, requestOrUrl).catch(() => {
    networkListeners.delete(id);
    listener({ id, type: "failed" });
  });
  return id;
}

function callNetworkModule(
  operation: keyof NetworkModuleSpec,
  ...args: unknown[]
): Promise<unknown> {
  return (
    bridge?.call("NetworkModule", operation, args) ??
    Promise.reject(new Error("No simulated phone is connected."))
  );
}

export class FormData implements contract.FormData {
  readonly parts: FormPart[] = [];

  append(name: string, value: string | contract.FormDataFile): void {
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
  const response = await new Promise<HttpResponse>((resolve, reject) => {
    const rejectAsAborted = () => reject(new DOMException("Aborted", "AbortError"));
    if (signal?.aborted) {
      rejectAsAborted();
      return;
    }
    const abortRequest = () => {
      networkListeners.delete(id);
      void callNetworkModule("close", id);
      rejectAsAborted();
    };
    const id = startConnection("request", request, (event) => {
      signal?.removeEventListener("abort", abortRequest);
      // Deliver the response only while the app is not paused. React Native uses a timer for this,
      // and timers are paused together with the app.
      runWhenResumed(() => {
        if (event.type === "reply") resolve(event);
        else reject(new TypeError("Network request failed"));
      });
    });
    signal?.addEventListener("abort", abortRequest);
  });
  return createResponse(request.url, response);
}

function createResponse(url: string, httpResponse: HttpResponse): Response {
  const { status, statusText, headers } = httpResponse;
  const hasBody = ![204, 205, 304].includes(status);
  const response = new Response(hasBody ? httpResponse.body : null, {
    status,
    statusText,
    headers,
  });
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
    this.#id = startConnection("openSocket", url, (event) => this.#handleEvent(event));
  }

  send(data: string | Uint8Array): void {
    if (this.readyState === WebSocket.CONNECTING) throw new Error("INVALID_STATE_ERR");
    if (this.readyState === WebSocket.OPEN) void callNetworkModule("send", this.#id, data);
  }

  /**
   * Closes the socket. The close event always has this code and reason, whatever the server
   * responds.
   */
  close(code = 1000, reason = ""): void {
    if (this.readyState >= WebSocket.CLOSING) return;
    const isOpen = this.readyState === WebSocket.OPEN;
    this.readyState = WebSocket.CLOSING;
    // As on Android, closing has no effect while the socket is still connecting. The socket will
    // open anyway.
    if (!isOpen) return;
    networkListeners.delete(this.#id);
    const handleClosed = () => this.#finishClosing(code, reason);
    callNetworkModule("close", this.#id, code, reason).then(handleClosed, handleClosed);
  }

  #handleEvent(event: NetworkEvent): void {
    switch (event.type) {
      case "open":
        this.readyState = WebSocket.OPEN;
        this.#emitEvent("open");
        return;
      case "message":
        this.#emitEvent("message", { data: event.data });
        return;
      case "close":
        this.#finishClosing(event.code, event.reason);
        return;
      case "failed":
        this.#emitEvent("error");
        this.#finishClosing(1006, "");
    }
  }

  #finishClosing(code: number, reason: string): void {
    this.readyState = WebSocket.CLOSED;
    this.#emitEvent("close", { code, reason });
  }

  #emitEvent(type: "open" | "message" | "error" | "close", eventData = {}): void {
    const event = Object.assign(new Event(type), eventData);
    this.dispatchEvent(event);
    this[`on${type}`]?.(event as never);
  }
}
