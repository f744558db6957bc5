import type { AppName, Emit } from "../contract";
import type { BackendModules, NodeBackend } from "../core/Phone";
import {
  decodePacket,
  encodePacket,
  type MessageToPage,
  type MessageToProcess,
  OPENED_IN_OTHER_TAB_CLOSE_CODE,
} from "../packet";

type HelloMessage = Extract<MessageToPage, { type: "hello" }>;

/** Connects the page to the native modules in the Node process through a WebSocket. */
export class RemoteBackend implements NodeBackend {
  readonly deviceId: string;
  readonly architecture: string;
  readonly processorCount: number;
  readonly isForNewUser: boolean;
  readonly #pendingCalls = new Map<
    number,
    { resolve(value: unknown): void; reject(error: Error): void }
  >();
  readonly #emitters = new Map<number, Emit>();
  #lastCallId = 0;
  #lastRuntimeId = 0;

  private constructor(
    private readonly socket: WebSocket,
    private readonly hello: HelloMessage,
    private readonly onReload: () => void,
  ) {
    this.deviceId = hello.deviceId;
    this.architecture = hello.architecture;
    this.processorCount = hello.processorCount;
    this.isForNewUser = hello.isForNewUser;
    socket.onmessage = ({ data }) =>
      this.#handleMessage(decodePacket(new Uint8Array(data)) as MessageToPage);
  }

  /**
   * Connects to the Node process. Calls `onClose` when the connection ends, with true if the phone
   * was opened in another tab.
   */
  static open(
    onReload: () => void,
    onClose: (isOpenedElsewhere: boolean) => void,
  ): Promise<RemoteBackend> {
    const socket = new WebSocket(`ws://${location.host}/phone`);
    socket.binaryType = "arraybuffer";
    // Firefox closes the socket before the page disappears. Delay the call, so that no message
    // appears when the user leaves the page.
    socket.onclose = ({ code }) =>
      setTimeout(onClose, 500, code === OPENED_IN_OTHER_TAB_CLOSE_CODE);
    return new Promise((resolve) => {
      socket.onmessage = ({ data }) => {
        const hello = decodePacket(new Uint8Array(data)) as HelloMessage;
        resolve(new RemoteBackend(socket, hello, onReload));
      };
    });
  }

  connect(app: AppName, emit: Emit): BackendModules {
    const runtimeId = ++this.#lastRuntimeId;
    this.#emitters.set(runtimeId, emit);
    this.#send({ type: "connect", runtimeId, app });
    const moduleConstants = this.hello.moduleConstants;
    return {
      moduleConstants,
      hasModule: (module) => module in moduleConstants,
      call: (module, operation, args) =>
        new Promise((resolve, reject) => {
          const id = ++this.#lastCallId;
          this.#pendingCalls.set(id, { resolve, reject });
          this.#send({ type: "call", id, runtimeId, module, operation, args });
        }),
      disconnect: () => {
        this.#emitters.delete(runtimeId);
        this.#send({ type: "disconnect", runtimeId });
      },
    };
  }

  /** Erases the phone's data. The Node process then reloads the page. */
  reset(forNewUser: boolean): void {
    this.#send({ type: "reset", forNewUser });
  }

  #handleMessage(message: MessageToPage): void {
    switch (message.type) {
      case "answer": {
        const pendingCall = this.#pendingCalls.get(message.id);
        this.#pendingCalls.delete(message.id);
        if (message.error === undefined) pendingCall?.resolve(message.value);
        else pendingCall?.reject(new Error(message.error));
        return;
      }
      case "event":
        this.#emitters.get(message.runtimeId)?.(message.event, message.payload);
        return;
      case "reload":
        this.onReload();
    }
  }

  #send(message: MessageToProcess): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(encodePacket(message));
  }
}
