import type { NotificationBusModuleSpec } from "../../../src/foundation/native/NotificationBusModule";
import type { Emit } from "../../contract";

/** Names of events, carried to every app that runs: the sender's own included. */
export class NotificationBus {
  readonly #apps = new Set<Emit>();

  connect(emit: Emit): () => void {
    this.#apps.add(emit);
    return () => this.#apps.delete(emit);
  }

  post(name: string): void {
    for (const emit of this.#apps) emit("notification", { name });
  }
}

export class NotificationBusModule implements NotificationBusModuleSpec {
  readonly disconnect: () => void;

  constructor(
    private readonly bus: NotificationBus,
    emit: Emit,
  ) {
    this.disconnect = bus.connect(emit);
  }

  async post(name: string) {
    this.bus.post(name);
  }
}
