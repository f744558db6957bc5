import type { AppName, NativeBridge } from "../contract";

/** What a frame of the phone's page gets from the page around it. */
export interface FrameConnection {
  moduleConstants: NativeBridge["moduleConstants"];
  /** Answers come as {id, value} or {id, error}, events as {event, payload}, and marks between them. */
  port: MessagePort;
  /** For each mark: whatever came before it has been heard. */
  confirmDelivery(): void;
  call(id: number, module: string, operation: string, args: unknown[]): void;
  sendTouch(event: string, touches: { id: number; x: number; y: number }[]): void;
  onBackNotHandled(): void;
  onComponentsRegistered(components: string[]): void;
}

declare global {
  /** Set by tests in Node, read when an app's modules load. */
  var phoneBridge: NativeBridge | undefined;
  interface Window {
    connectFrame?(app: AppName): FrameConnection;
  }
}

/** Set while this runtime is a frame of the phone's page. */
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
  // Taken over from the page, so that what arrives is of this frame's own kind, as on a device.
  const port = structuredClone(connection.port, { transfer: [connection.port] });
  // Made by the page's own function, so that the page finds arrays and bytes of its own kind.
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
