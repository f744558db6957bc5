/**
 * React Native's network functions. The apps must import them from here instead of using the
 * globals: in Node tests, both apps share one global object, and this module saves each app's own
 * functions when it loads.
 */

/** A file to upload in a `FormData` object, with its name and MIME type. */
export interface FormDataFile {
  /** File path with the prefix "file://". */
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
  /**
   * If the app has closed the socket, the event contains the code and reason that it passed to
   * `close`.
   */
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
 * `close` at that time. The socket would open anyway, and stay open with the credentials of a user
 * who may have signed out.
 */
export class WebSocket extends (networkGlobals.WebSocket ?? Object) {
  override close(code?: number, reason?: string): void {
    if (this.readyState === 0) this.onopen = () => super.close(code, reason);
    super.close(code, reason);
  }
}
