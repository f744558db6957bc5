/**
 * React Native's network functions. This module reads the globals only once, when it loads. So each
 * app keeps its own functions even if both apps share one global object, as in the simulator. No
 * other code of the apps may use these globals.
 */

/** A file in a form, which is uploaded with this name and type. */
export interface FormDataFile {
  /** "file://", followed by the path of the file. */
  uri: string;
  name: string;
  type: string;
}

export interface FormData {
  append(name: string, value: string | FormDataFile): void;
}

export interface FetchOptions {
  method?: string;
  headers?: Headers | Record<string, string>;
  body?: string | FormData | null;
  signal?: AbortSignal;
}

interface WebSocketInstance {
  /** 0: connecting, 1: open, 2: closing, 3: closed. */
  readonly readyState: number;
  onopen: (() => void) | null;
  onmessage: ((event: { data: unknown }) => void) | null;
  onerror: ((event: { message?: string }) => void) | null;
  /** After a call of `close`, the event contains the code and reason that were passed to it. */
  onclose: ((event: { code: number; reason: string }) => void) | null;
  send(data: string | Uint8Array): void;
  close(code?: number, reason?: string): void;
}

export interface NetworkGlobals {
  fetch(url: string, options?: FetchOptions): Promise<Response>;
  FormData: new () => FormData;
  WebSocket: new (url: string) => WebSocketInstance;
}

const networkGlobals = globalThis as unknown as NetworkGlobals;
export const { fetch, FormData } = networkGlobals;

/**
 * A WebSocket that can be closed while it is still connecting. On Android, React Native ignores
 * such a call: the socket would open anyway, and stay open with the credentials of a user who may
 * have signed out.
 */
export class WebSocket extends (networkGlobals.WebSocket ?? Object) {
  override close(code?: number, reason?: string): void {
    if (this.readyState === 0) this.onopen = () => super.close(code, reason);
    super.close(code, reason);
  }
}
