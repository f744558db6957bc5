import type { NotificationBusModuleSpec } from "../../../src/foundation/native/NotificationBusModule";
import type { Emit } from "../../contract";

/** Broadcasts events without data to all running apps, including the sender. */
export class NotificationBus {
  readonly #subscribers = new Set<Emit>();

  connect(emit: Emit): () => void {
    this.#subscribers.add(emit);
    return () => this.#subscribers.delete(emit);
  }

  post(name: string): void {
    for (const emit of this.#subscribers) emit("notification", { name });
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
