import { reportFailure } from "./errorReporting";
import { fireAndForget } from "./tasks/fireAndForget";

type EventMap<Events> = { [Name in keyof Events]: unknown[] };
/** A returned promise isn't awaited; its rejection is reported. */
type Listener<Values extends unknown[]> = (...values: Values) => unknown;

export interface Subscription {
  remove(): void;
}

/**
 * Notifies listeners within one app synchronously, in the order in which they subscribed. `Events`
 * maps each event name to the values that the listeners receive: `{ onStateChange: [state: State]
 * }`.
 */
export class EventEmitter<Events extends EventMap<Events>> {
  readonly #listeners = new Map<keyof Events, Set<{ callback: Listener<never> }>>();

  addListener<Name extends keyof Events>(
    name: Name,
    listener: Listener<Events[Name]>,
  ): Subscription {
    const eventListeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, eventListeners);
    // Wrapped in an object, so that the same function can be added more than once.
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

  /** Calls the listener only for the next event with this name. */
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
      // An earlier listener may have removed this one.
      if (!eventListeners?.has(entry)) continue;
      try {
        const result = (entry.callback as Listener<Events[Name]>)(...values);
        if (result instanceof Promise) fireAndForget(result);
      } catch (error) {
        // An error in one listener must not stop the other listeners or the code that emits the
        // event.
        reportFailure(`A listener of "${String(name)}" failed:`, error);
      }
    }
  }
}
