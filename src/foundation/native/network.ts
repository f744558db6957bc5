/**
 * The network as React Native offers it. The globals are read here, once, when
 * this module loads: so every runtime keeps its own network, also where two of
 * them share one global object. Nothing else in the apps may use those globals.
 */

/** A file in a form: its bytes go out under that name and type. */
export interface FormDataFile {
  /** "file://" and the path. */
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
  /** 0 connecting, 1 open, 2 closing, 3 closed. */
  readonly readyState: number;
  onopen: (() => void) | null;
  onmessage: ((event: { data: unknown }) => void) | null;
  onerror: ((event: { message?: string }) => void) | null;
  /** After an own `close`, code and reason are those given there. */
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
 * On Android, a socket does not hear of a close while it still connects: it would open
 * all the same, and stay so with the credential of whoever was signed in.
 */
export class WebSocket extends (networkGlobals.WebSocket ?? Object) {
  override close(code?: number, reason?: string): void {
    if (this.readyState === 0) this.onopen = () => super.close(code, reason);
    super.close(code, reason);
  }
}
