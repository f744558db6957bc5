import type { AppName, Emit } from "../contract";
import type { Computer, ComputerModules } from "../core/Phone";
import {
  decodePacket,
  encodePacket,
  OPENED_ELSEWHERE,
  type ToPage,
  type ToProcess,
} from "../packet";

type Hello = Extract<ToPage, { type: "hello" }>;

/** The phone's process as the page sees it: the same modules, over one socket. */
export class RemoteComputer implements Computer {
  readonly deviceId: string;
  readonly architecture: string;
  readonly processorCount: number;
  readonly isNewcomers: boolean;
  readonly #open = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  readonly #runtimes = new Map<number, Emit>();
  #calls = 0;
  #connected = 0;

  private constructor(
    private readonly socket: WebSocket,
    private readonly hello: Hello,
    private readonly onReload: () => void,
  ) {
    this.deviceId = hello.deviceId;
    this.architecture = hello.architecture;
    this.processorCount = hello.processorCount;
    this.isNewcomers = hello.isNewcomers;
    socket.onmessage = ({ data }) => this.#receive(decodePacket(new Uint8Array(data)) as ToPage);
  }

  /** `onClose` hears whether the phone was opened again elsewhere. */
  static open(
    onReload: () => void,
    onClose: (elsewhere: boolean) => void,
  ): Promise<RemoteComputer> {
    const socket = new WebSocket(`ws://${location.host}/phone`);
    socket.binaryType = "arraybuffer";
    // Later: Firefox closes it on the way to another page, and there is nothing to tell then.
    socket.onclose = ({ code }) => setTimeout(onClose, 500, code === OPENED_ELSEWHERE);
    return new Promise((resolve) => {
      socket.onmessage = ({ data }) => {
        const hello = decodePacket(new Uint8Array(data)) as Hello;
        resolve(new RemoteComputer(socket, hello, onReload));
      };
    });
  }

  connect(app: AppName, emit: Emit): ComputerModules {
    const runtime = ++this.#connected;
    this.#runtimes.set(runtime, emit);
    this.#send({ type: "connect", runtime, app });
    const constants = this.hello.modules;
    return {
      constants,
      has: (module) => module in constants,
      call: (module, operation, args) =>
        new Promise((resolve, reject) => {
          const id = ++this.#calls;
          this.#open.set(id, { resolve, reject });
          this.#send({ type: "call", id, runtime, module, operation, args });
        }),
      disconnect: () => {
        this.#runtimes.delete(runtime);
        this.#send({ type: "disconnect", runtime });
      },
    };
  }

  /** Forgets everything, then has the page load itself anew. */
  reset(forNewcomer: boolean): void {
    this.#send({ type: "reset", forNewcomer });
  }

  #receive(message: ToPage): void {
    switch (message.type) {
      case "answer": {
        const call = this.#open.get(message.id);
        this.#open.delete(message.id);
        if (message.error === undefined) call?.resolve(message.value);
        else call?.reject(new Error(message.error));
        return;
      }
      case "event":
        this.#runtimes.get(message.runtime)?.(message.event, message.payload);
        return;
      case "reload":
        this.onReload();
    }
  }

  #send(message: ToProcess): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(encodePacket(message));
  }
}
