import type { Emit } from "../contract";

/** Creates an app's instance of a native module. The app can call all methods of the instance. */
export type ModuleFactory = (emit: Emit) => object;

interface ModuleInstance {
  getConstants?(): Record<string, unknown>;
  /** Called when the app's JavaScript runtime ends. */
  disconnect?(): void;
}

/**
 * The native modules of one app. The browser page and the Node process have separate registries.
 *
 * Calls to the same module run one at a time, in order.
 */
export class ModuleRegistry {
  readonly moduleConstants: Record<string, Record<string, unknown>> = {};
  readonly #instances = new Map<string, ModuleInstance>();
  readonly #pendingCalls = new Map<string, Promise<unknown>>();

  constructor(factories: Record<string, ModuleFactory>, emit: Emit) {
    for (const [name, create] of Object.entries(factories)) {
      const instance: ModuleInstance = create(emit);
      this.#instances.set(name, instance);
      this.moduleConstants[name] = instance.getConstants?.() ?? {};
    }
  }

  hasModule(module: string): boolean {
    return this.#instances.has(module);
  }

  call(module: string, operation: string, args: unknown[]): Promise<unknown> {
    const pendingCall = this.#pendingCalls.get(module);
    const result = pendingCall
      ? pendingCall.then(() => this.#invokeOperation(module, operation, args))
      : this.#invokeOperation(module, operation, args);
    if (!(result instanceof Promise)) return Promise.resolve(result);
    const settledCall = result
      .catch(() => undefined)
      .then(() => {
        if (this.#pendingCalls.get(module) === settledCall) this.#pendingCalls.delete(module);
      });
    this.#pendingCalls.set(module, settledCall);
    return result;
  }

  disconnect(): void {
    for (const instance of this.#instances.values()) instance.disconnect?.();
  }

  #invokeOperation(module: string, operation: string, args: unknown[]): unknown {
    const instance = this.#instances.get(module);
    const method = (instance as Record<string, unknown> | undefined)?.[operation];
    if (typeof method !== "function") {
      return Promise.reject(
        new Error(`The simulated phone has no native function ${module}.${operation}.`),
      );
    }
    try {
      return method.apply(instance, args);
    } catch (error) {
      return Promise.reject(error);
    }
  }
}
