import type { AppName, NativeBridge } from "../contract";

/** What the simulator's page provides to the iframe of an app. */
export interface FrameConnection {
  moduleConstants: NativeBridge["moduleConstants"];
  /**
   * Receives results as `{ id, value }` or `{ id, error }`, events as `{ event, payload }`, and
   * delivery markers.
   */
  port: MessagePort;
  /** Confirms a delivery marker: the app has received every message before it. */
  confirmDelivery(): void;
  call(id: number, module: string, operation: string, args: unknown[]): void;
  sendTouch(event: string, touches: { id: number; x: number; y: number }[]): void;
  onBackNotHandled(): void;
  onComponentsRegistered(components: string[]): void;
}

declare global {
  /** Set by Node tests. It is read when an app's modules are loaded. */
  var phoneBridge: NativeBridge | undefined;
  interface Window {
    connectFrame?(app: AppName): FrameConnection;
  }
}

/**
 * The connection to the simulator's page; null if this code runs elsewhere, such as in Node tests.
 */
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
  // Transfers the port into this iframe. Received objects then have the iframe's own prototypes, so
  // that `instanceof` works.
  const port = structuredClone(connection.port, { transfer: [connection.port] });
  // Copies arguments with the page's own function. The page then receives objects with its own
  // prototypes, so that `instanceof` works there, too.
  const cloneForPage = window.parent.structuredClone as typeof structuredClone;
  const pendingCalls = new Map<
    number,
    { resolve(value: unknown): void; reject(error: unknown): void }
  >();
  let lastCallId = 0;
  let listener: (event: string, payload: unknown) => void = () => {};
  port.onmessage = ({ data }) => {
    if ("isDeliveryMarker" in data) {
      connection.confirmDelivery();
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
