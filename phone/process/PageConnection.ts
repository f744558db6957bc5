import type { WebSocket } from "ws";
import type { ModuleHost } from "../core/ModuleHost";
import { decodePacket, encodePacket, type ToPage, type ToProcess } from "../packet";
import type { LocalComputer } from "./LocalComputer";

/** The page's socket: calls come in, answers and events go out, in order. */
export class PageConnection {
  readonly #runtimes = new Map<number, ModuleHost>();

  constructor(
    private readonly socket: WebSocket,
    private readonly computer: LocalComputer,
  ) {
    const { deviceId, architecture, processorCount } = computer;
    // The constants do not differ between the apps.
    const sample = computer.connect("main", () => {});
    this.#send({
      type: "hello",
      deviceId,
      architecture,
      processorCount,
      modules: sample.constants,
      isNewcomers: computer.data.isNewcomers,
    });
    sample.disconnect();
    socket.on("message", (data) => this.#receive(decodePacket(data as Buffer) as ToProcess));
    socket.on("close", () => this.#disconnect());
  }

  /** What the apps still ask for is dropped: they are about to end. */
  async #reset(forNewcomer: boolean): Promise<void> {
    this.#disconnect();
    await this.computer.reset(forNewcomer);
    this.#send({ type: "reload" });
  }

  #disconnect(): void {
    for (const runtime of this.#runtimes.values()) runtime.disconnect();
    this.#runtimes.clear();
  }

  #receive(message: ToProcess): void {
    if (message.type === "reset") {
      void this.#reset(message.forNewcomer);
      return;
    }
    const { runtime } = message;
    switch (message.type) {
      case "connect":
        this.#runtimes.set(
          runtime,
          this.computer.connect(message.app, (event, payload) =>
            this.#send({ type: "event", runtime, event, payload }),
          ),
        );
        return;
      case "disconnect":
        this.#runtimes.get(runtime)?.disconnect();
        this.#runtimes.delete(runtime);
        return;
      case "call": {
        const { id, module, operation, args } = message;
        this.#runtimes
          .get(runtime)
          ?.call(module, operation, args)
          .then(
            (value) => this.#send({ type: "answer", id, value }),
            (error) => this.#send({ type: "answer", id, error: String(error?.message ?? error) }),
          );
      }
    }
  }

  #send(message: ToPage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(encodePacket(message));
  }
}
