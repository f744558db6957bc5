import { reportFailure } from "./errorReporting";
import { fireAndForget } from "./tasks/fireAndForget";

type EventMap<Events> = { [Name in keyof Events]: unknown[] };
/** Nobody waits for what it starts. */
type Listener<Values extends unknown[]> = (...values: Values) => unknown;

export interface Subscription {
  remove(): void;
}

/**
 * Tells listeners of the same app at once, in the order in which they came.
 * `Events` names each event with the values it carries: `{ onStateChange: [state: State] }`.
 */
export class EventEmitter<Events extends EventMap<Events>> {
  readonly #listeners = new Map<keyof Events, Set<{ callback: Listener<never> }>>();

  addListener<Name extends keyof Events>(
    name: Name,
    listener: Listener<Events[Name]>,
  ): Subscription {
    const eventListeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, eventListeners);
    // An entry of its own, so that one function can listen twice.
    const entry = { callback: listener };
    eventListeners.add(entry);
    return { remove: () => eventListeners.delete(entry) };
  }

  removeListener<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    const eventListeners = this.#listeners.get(name);
    for (const entry of eventListeners ?? []) {
      if (entry.callback !== listener) continue;
      eventListeners?.delete(entry);
      return;
    }
  }

  /** Hears the next event of that name only. */
  once<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): Subscription {
    const subscription = this.addListener(name, (...values) => {
      subscription.remove();
      return listener(...values);
    });
    return subscription;
  }

  emit<Name extends keyof Events>(name: Name, ...values: Events[Name]): void {
    const eventListeners = this.#listeners.get(name);
    for (const entry of [...(eventListeners ?? [])]) {
      // A listener before it may have taken it off.
      if (!eventListeners?.has(entry)) continue;
      try {
        const result = (entry.callback as Listener<Events[Name]>)(...values);
        if (result instanceof Promise) fireAndForget(result);
      } catch (error) {
        // One failing listener must not stop the others, nor the service that reports.
        reportFailure(`A listener of "${String(name)}" failed:`, error);
      }
    }
  }
}
