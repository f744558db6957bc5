import type { Emit } from "../contract";

/** Makes one app's instance of a module; its methods are the operations. */
export type ModuleFactory = (emit: Emit) => object;

interface ModuleInstance {
  getConstants?(): Record<string, unknown>;
  /** Called when the app's runtime ends. */
  disconnect?(): void;
}

/**
 * One app's native modules on one side of the phone. Calls to a module take
 * effect in the order in which they were made: the next one waits only while an
 * operation before it is still under way.
 */
export class ModuleHost {
  readonly constants: Record<string, Record<string, unknown>> = {};
  readonly #instances = new Map<string, ModuleInstance>();
  readonly #running = new Map<string, Promise<unknown>>();

  constructor(factories: Record<string, ModuleFactory>, emit: Emit) {
    for (const [name, create] of Object.entries(factories)) {
      const instance: ModuleInstance = create(emit);
      this.#instances.set(name, instance);
      this.constants[name] = instance.getConstants?.() ?? {};
    }
  }

  has(module: string): boolean {
    return this.#instances.has(module);
  }

  call(module: string, operation: string, args: unknown[]): Promise<unknown> {
    const running = this.#running.get(module);
    const result = running
      ? running.then(() => this.#invoke(module, operation, args))
      : this.#invoke(module, operation, args);
    if (!(result instanceof Promise)) return Promise.resolve(result);
    const settled = result
      .catch(() => undefined)
      .then(() => {
        if (this.#running.get(module) === settled) this.#running.delete(module);
      });
    this.#running.set(module, settled);
    return result;
  }

  disconnect(): void {
    for (const instance of this.#instances.values()) instance.disconnect?.();
  }

  #invoke(module: string, operation: string, args: unknown[]): unknown {
    const instance = this.#instances.get(module);
    const method = (instance as Record<string, unknown> | undefined)?.[operation];
    if (typeof method !== "function") {
      return Promise.reject(new Error(`The phone has no ${module}.${operation}.`));
    }
    try {
      return method.apply(instance, args);
    } catch (error) {
      return Promise.reject(error);
    }
  }
}
