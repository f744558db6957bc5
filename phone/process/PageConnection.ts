import type { WebSocket } from "ws";
import type { ModuleRegistry } from "../core/ModuleRegistry";
import { decodePacket, encodePacket, type MessageToPage, type MessageToProcess } from "../packet";
import type { LocalBackend } from "./LocalBackend";

/**
 * The WebSocket connection to the simulator's page. Receives the apps' calls to native modules, and
 * sends back results and events.
 */
export class PageConnection {
  readonly #moduleRegistries = new Map<number, ModuleRegistry>();

  constructor(
    private readonly socket: WebSocket,
    private readonly backend: LocalBackend,
  ) {
    const { deviceId, architecture, processorCount } = backend;
    // Send the constants of the main app's modules, because they are the same in both apps.
    const temporaryRegistry = backend.connect("main", () => {});
    this.#send({
      type: "hello",
      deviceId,
      architecture,
      processorCount,
      moduleConstants: temporaryRegistry.moduleConstants,
      isForNewUser: backend.data.isForNewUser,
    });
    temporaryRegistry.disconnect();
    socket.on("message", (data) =>
      this.#handleMessage(decodePacket(data as Buffer) as MessageToProcess),
    );
    socket.on("close", () => this.#disconnect());
  }

  /**
   * Resets the phone. Later calls from the apps are ignored, because the page is about to reload.
   */
  async #reset(forNewUser: boolean): Promise<void> {
    this.#disconnect();
    await this.backend.reset(forNewUser);
    this.#send({ type: "reload" });
  }

  #disconnect(): void {
    for (const moduleRegistry of this.#moduleRegistries.values()) moduleRegistry.disconnect();
    this.#moduleRegistries.clear();
  }

  #handleMessage(message: MessageToProcess): void {
    if (message.type === "reset") {
      void this.#reset(message.forNewUser);
      return;
    }
    const { runtimeId } = message;
    switch (message.type) {
      case "connect":
        this.#moduleRegistries.set(
          runtimeId,
          this.backend.connect(message.app, (event, payload) =>
            this.#send({ type: "event", runtimeId, event, payload }),
          ),
        );
        return;
      case "disconnect":
        this.#moduleRegistries.get(runtimeId)?.disconnect();
        this.#moduleRegistries.delete(runtimeId);
        return;
      case "call": {
        const { id, module, operation, args } = message;
        this.#moduleRegistries
          .get(runtimeId)
          ?.call(module, operation, args)
          .then(
            (value) => this.#send({ type: "answer", id, value }),
            (error) => this.#send({ type: "answer", id, error: String(error?.message ?? error) }),
          );
      }
    }
  }

  #send(message: MessageToPage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(encodePacket(message));
  }
}
