import type { AppName, Bridge } from "../contract";

/** What a frame of the phone's page gets from the page around it. */
export interface FrameConnection {
  modules: Bridge["modules"];
  /** Answers come as {id, value} or {id, error}, events as {event, payload}, and marks between them. */
  port: MessagePort;
  /** For each mark: whatever came before it has been heard. */
  markHeard(): void;
  call(id: number, module: string, operation: string, args: unknown[]): void;
  touch(event: string, touches: { id: number; x: number; y: number }[]): void;
  backNotHandled(): void;
  registered(components: string[]): void;
}

declare global {
  /** Set by tests in Node, read when an app's modules load. */
  var phoneBridge: Bridge | undefined;
  interface Window {
    connectFrame?(app: AppName): FrameConnection;
  }
}

/** Set while this runtime is a frame of the phone's page. */
export const frame: FrameConnection | null = connectFrame();

export const bridge: Bridge | null = frame ? overPort(frame) : (globalThis.phoneBridge ?? null);

function connectFrame(): FrameConnection | null {
  if (typeof window === "undefined" || window.parent === window) return null;
  const app = document.documentElement.dataset.app as AppName;
  return window.parent.connectFrame?.(app) ?? null;
}

function overPort(connection: FrameConnection): Bridge {
  const { modules } = connection;
  // Taken over from the page, so that what arrives is of this frame's own kind, as on a device.
  const port = structuredClone(connection.port, { transfer: [connection.port] });
  // Made by the page's own function, so that the page finds arrays and bytes of its own kind.
  const clone = window.parent.structuredClone as typeof structuredClone;
  const open = new Map<number, { resolve(value: unknown): void; reject(error: unknown): void }>();
  let calls = 0;
  let listener: (event: string, payload: unknown) => void = () => {};
  port.onmessage = ({ data }) => {
    if ("isMark" in data) {
      connection.markHeard();
      return;
    }
    if ("event" in data) {
      listener(data.event, data.payload);
      return;
    }
    const call = open.get(data.id);
    open.delete(data.id);
    if ("error" in data) call?.reject(data.error);
    else call?.resolve(data.value);
  };
  return {
    modules,
    call(module, operation, args) {
      const id = ++calls;
      return new Promise((resolve, reject) => {
        open.set(id, { resolve, reject });
        connection.call(id, module, operation, clone(args));
      });
    },
    listen(next) {
      listener = next;
    },
  };
}
