import { reportFailure } from "./errorReporting";
import { fireAndForget } from "./tasks/fireAndForget";

type EventMap<Events> = { [Name in keyof Events]: unknown[] };
/** May be async: `emit` doesn't wait for the promise, but reports its rejection. */
type Listener<Values extends unknown[]> = (...values: Values) => unknown;

export interface Subscription {
  remove(): void;
}

/**
 * Synchronous event emitter for use within one app. Listeners are called in the order in which they
 * subscribed. `Events` maps each event name to the arguments of its listeners, for example
 *
 *     { onStateChange: [state: State] }
 */
export class EventEmitter<Events extends EventMap<Events>> {
  readonly #listeners = new Map<keyof Events, Set<{ callback: Listener<never> }>>();

  addListener<Name extends keyof Events>(
    name: Name,
    listener: Listener<Events[Name]>,
  ): Subscription {
    const eventListeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, eventListeners);
    // A new object for each subscription allows the same function to subscribe more than once.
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

  /** Subscribes to the next event with this name, then unsubscribes. */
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
      // Skip this listener if an earlier listener has just removed it.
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
