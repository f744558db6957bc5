import type { AppName, NativeBridge, SettingsChange } from "../contract";
import { TestPhone } from "./TestPhone";

const realSetImmediate = setImmediate;

export interface Fault {
  /**
   * Delays the result of the call, in milliseconds. Also delays the results of later calls to the
   * same module.
   */
  delayMs?: number;
  shouldFail?: boolean;
  /** The call takes effect, but the app gets an error instead of its result. */
  isResultLost?: boolean;
}

/**
 * A simulated phone on which a test can delay native calls or make them fail. Calling `connect`
 * again kills the app's previous runtime.
 */
export class FaultyPhone extends TestPhone {
  /**
   * Returns the fault for a native call. `callName` is the module and method, such as
   * "StorageModule.set".
   */
  getFault: (callName: string) => Fault = () => ({});
  /** Outages that were started with `failCallsFor`. They apply regardless of `getFault`. */
  readonly #outages = new Set<{ callPrefix: string }>();
  /** Called after every native call that has succeeded. */
  onCallCompleted: (app: AppName, callName: string, args: unknown[]) => void = () => {};
  /**
   * Returns delays in milliseconds. The response to the request is delivered once after each of
   * them.
   */
  getResponseDelays: (request: number) => number[] = () => [0];
  /** Results and events that are held back while the apps are paused. Null while the apps run. */
  #heldDeliveries: (() => void)[] | null = null;
  /** IDs of the requests that are waiting for a response, by app. */
  readonly #pendingRequests = new Map<AppName, Set<unknown>>();

  constructor(settings: SettingsChange = {}) {
    super({ computerMicrophone: false, ...settings });
  }

  override connect(app: AppName): NativeBridge {
    const bridge = super.connect(app);
    // Use a new set for each runtime, because the requests of a killed app may never get a
    // response.
    const ownRequests = new Set<unknown>();
    this.#pendingRequests.set(app, ownRequests);
    // A killed runtime can't call native modules any more, and receives no results or events.
    const isAlive = () => this.#pendingRequests.get(app) === ownRequests;
    const lastResults: Record<string, Promise<unknown>> = {};
    return {
      ...bridge,
      call: (module, operation, args) =>
        new Promise((resolve, reject) => {
          if (!isAlive()) return;
          const result = this.#callWithFault(app, bridge, module, operation, args);
          const orderedResult = Promise.allSettled([result, lastResults[module]]).then(
            ([result]) => result,
          );
          lastResults[module] = orderedResult;
          orderedResult.then((result) =>
            this.#deliver(() => {
              if (!isAlive()) return;
              if (result.status === "fulfilled") resolve(result.value);
              else reject(result.reason);
            }),
          );
        }),
      setEventListener: (listener) =>
        bridge.setEventListener((event, payload) => {
          if (event !== "network") {
            this.#deliver(() => isAlive() && listener(event, payload));
            return;
          }
          const { id } = payload as { id: number };
          const isResponse = ownRequests.delete(id);
          for (const delay of isResponse ? this.getResponseDelays(id) : [0]) {
            const deliverEvent = () => this.#deliver(() => isAlive() && listener(event, payload));
            if (delay > 0) setTimeout(deliverEvent, delay);
            else deliverEvent();
          }
        }),
    };
  }

  /**
   * Makes native calls fail for `durationMs` if their name begins with `callPrefix`, such as
   * "StorageModule" or "StorageModule.set".
   */
  failCallsFor(durationMs: number, callPrefix: string): void {
    const outage = { callPrefix };
    this.#outages.add(outage);
    setTimeout(() => this.#outages.delete(outage), durationMs);
  }

  /**
   * Holds back all results and events for this long, as if the apps were too busy to handle them.
   */
  pauseApps(durationMs: number): void {
    if (this.#heldDeliveries) return;
    this.#heldDeliveries = [];
    setTimeout(() => this.#releaseHeldDeliveries(), durationMs);
  }

  #deliver(callback: () => void): void {
    if (this.#heldDeliveries) this.#heldDeliveries.push(callback);
    else callback();
  }

  /**
   * Delivers each result or event in a separate task, so that the app has handled it completely
   * before the next one arrives.
   */
  #releaseHeldDeliveries(): void {
    const callback = this.#heldDeliveries?.shift();
    callback?.();
    if (callback) realSetImmediate(() => this.#releaseHeldDeliveries());
    else this.#heldDeliveries = null;
  }

  /**
   * Resolves when the server has responded to all requests. Call this between the steps of a fake
   * clock. Otherwise, requests could time out, because the server responds in real time.
   */
  async waitForAllResponses(): Promise<void> {
    const hasPendingRequests = () =>
      [...this.#pendingRequests.values()].some(({ size }) => size > 0);
    while (hasPendingRequests()) await new Promise((resolve) => setImmediate(resolve));
  }

  async #callWithFault(
    app: AppName,
    bridge: NativeBridge,
    module: string,
    operation: string,
    args: unknown[],
  ): Promise<unknown> {
    const callName = `${module}.${operation}`;
    const { delayMs = 0, isResultLost = false, ...fault } = this.getFault(callName);
    const shouldFail =
      fault.shouldFail ||
      [...this.#outages].some((outage) => callName.startsWith(outage.callPrefix));
    if (callName === "NetworkModule.request" && !shouldFail)
      this.#pendingRequests.get(app)?.add(args[0]);
    if (callName === "NetworkModule.close") this.#pendingRequests.get(app)?.delete(args[0]);
    const result = shouldFail ? undefined : bridge.call(module, operation, args);
    result?.then(
      () => this.onCallCompleted(app, callName, args),
      () => {},
    );
    if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (shouldFail || isResultLost)
      throw new Error(`${callName} failed because the test requested it.`);
    return result;
  }
}
