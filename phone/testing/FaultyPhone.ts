import type { AppName, NativeBridge, SettingsChange } from "../contract";
import { TestPhone } from "./TestPhone";

const realSetImmediate = setImmediate;

export interface Fault {
  /** In milliseconds, before the answer. Later ones of the same module wait for it. */
  delayMs?: number;
  shouldFail?: boolean;
  /** The step takes effect all the same, and nobody hears of it. */
  isResultLost?: boolean;
}

/** A phone whose steps take time and fail, as the test says. Apps can be killed. */
export class FaultyPhone extends TestPhone {
  /** Asked at each step of an app: "StorageModule.set". */
  getFault: (callName: string) => Fault = () => ({});
  /** What fails at the moment, whatever `getFault` says. */
  readonly #outages = new Set<{ callPrefix: string }>();
  /** Told of each step that has taken effect. */
  onCallCompleted: (app: AppName, callName: string, args: unknown[]) => void = () => {};
  /** When the answer to a request arrives, in milliseconds after the server gave it; once for each number. */
  getResponseDelays: (request: number) => number[] = () => [0];
  /** What has not reached the apps since their processor stands still. */
  #heldDeliveries: (() => void)[] | null = null;
  /** Of each app that runs, the requests that the server has not answered. */
  readonly #pendingRequests = new Map<AppName, Set<unknown>>();

  constructor(settings: SettingsChange = {}) {
    super({ computerMicrophone: false, ...settings });
  }

  override connect(app: AppName): NativeBridge {
    const bridge = super.connect(app);
    // What a killed app has asked for may never be answered.
    const ownRequests = new Set<unknown>();
    this.#pendingRequests.set(app, ownRequests);
    // Its script is gone: it neither does nor hears anything any more.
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

  /** Every call fails for this long that begins with `callPrefix`: "StorageModule" or "StorageModule.set". */
  failFor(durationMs: number, callPrefix: string): void {
    const outage = { callPrefix };
    this.#outages.add(outage);
    setTimeout(() => this.#outages.delete(outage), durationMs);
  }

  /** For so many milliseconds the apps have no time for what the phone tells them. */
  pauseApps(durationMs: number): void {
    if (this.#heldDeliveries) return;
    this.#heldDeliveries = [];
    setTimeout(() => this.#releaseDeliveries(), durationMs);
  }

  #deliver(callback: () => void): void {
    if (this.#heldDeliveries) this.#heldDeliveries.push(callback);
    else callback();
  }

  /** One after the other: each comes to its end before the next. */
  #releaseDeliveries(): void {
    const callback = this.#heldDeliveries?.shift();
    callback?.();
    if (callback) realSetImmediate(() => this.#releaseDeliveries());
    else this.#heldDeliveries = null;
  }

  /** Resolves when the server has nothing more to answer: only then may a test's clock run on. */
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
    if (shouldFail || isResultLost) throw new Error(`The phone fails at ${callName}.`);
    return result;
  }
}
