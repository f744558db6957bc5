import type { AppName, NativeBridge } from "../contract";

/** The functions and data that the simulator's page provides to an app's iframe. */
export interface FrameConnection {
  moduleConstants: NativeBridge["moduleConstants"];
  /**
   * Receives results as `{ id, value }` or `{ id, error }`, events as `{ event, payload }`, and
   * marker messages that the app acknowledges with `acknowledgeDeliveryMarker`.
   */
  port: MessagePort;
  /** Acknowledges a marker message: the app has received every message sent before it. */
  acknowledgeDeliveryMarker(): void;
  call(id: number, module: string, operation: string, args: unknown[]): void;
  sendTouch(event: string, touches: { id: number; x: number; y: number }[]): void;
  onBackNotHandled(): void;
  onComponentsRegistered(components: string[]): void;
}

declare global {
  /** Set by Node tests before they load an app's modules. */
  var phoneBridge: NativeBridge | undefined;
  interface Window {
    connectFrame?(app: AppName): FrameConnection;
  }
}

/** The connection to the simulator's page. Null without such a page, for example in Node tests. */
export const frameConnection: FrameConnection | null = connectToPage();

export const bridge: NativeBridge | null = frameConnection
  ? createPortBridge(frameConnection)
  : (globalThis.phoneBridge ?? null);

function connectToPage(): FrameConnection | null {
  if (typeof window === "undefined" || window.parent === window) return null;
  const app = document.documentElement.dataset.app as AppName;
  return window.parent.connectFrame?.(app) ?? null;
}

function createPortBridge(connection: FrameConnection): NativeBridge {
  const { moduleConstants } = connection;
  // Transfer the port into this iframe. Otherwise, `instanceof` would fail for received objects,
  // because they would have the parent page's prototypes.
  const port = structuredClone(connection.port, { transfer: [connection.port] });
  // Copy arguments with the parent page's `structuredClone`. The copies have the page's prototypes,
  // so that `instanceof` works there, too.
  const cloneForPage = window.parent.structuredClone as typeof structuredClone;
  const pendingCalls = new Map<
    number,
    { resolve(value: unknown): void; reject(error: unknown): void }
  >();
  let lastCallId = 0;
  let listener: (event: string, payload: unknown) => void = () => {};
  port.onmessage = ({ data }) => {
    if ("isDeliveryMarker" in data) {
      connection.acknowledgeDeliveryMarker();
      return;
    }
    if ("event" in data) {
      listener(data.event, data.payload);
      return;
    }
    const pendingCall = pendingCalls.get(data.id);
    pendingCalls.delete(data.id);
    if ("error" in data) pendingCall?.reject(data.error);
    else pendingCall?.resolve(data.value);
  };
  return {
    moduleConstants,
    call(module, operation, args) {
      const id = ++lastCallId;
      return new Promise((resolve, reject) => {
        pendingCalls.set(id, { resolve, reject });
        connection.call(id, module, operation, cloneForPage(args));
      });
    },
    setEventListener(newListener) {
      listener = newListener;
    },
  };
}
