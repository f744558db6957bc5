import type { AppName, Bridge, SettingsChange } from "../contract";
import { TestPhone } from "./phone";

const nextTurn = setImmediate;

export interface Fault {
  /** In milliseconds, before the answer. Later ones of the same module wait for it. */
  delay?: number;
  fails?: boolean;
  /** The step takes effect all the same, and nobody hears of it. */
  isLost?: boolean;
}

/** A phone whose steps take time and fail, as the test says. Apps can be killed. */
export class FaultyPhone extends TestPhone {
  /** Asked at each step of an app: "StorageModule.set". */
  trouble: (step: string) => Fault = () => ({});
  /** What fails at the moment, whatever `trouble` says. */
  readonly #outages = new Set<{ step: string }>();
  /** Told of each step that has taken effect. */
  onStep: (app: AppName, step: string, args: unknown[]) => void = () => {};
  /** When the answer to a request arrives, in milliseconds after the server gave it; once for each number. */
  responseDelays: (request: number) => number[] = () => [0];
  /** What has not reached the apps since their processor stands still. */
  #held: (() => void)[] | null = null;
  /** Of each app that runs, the requests that the server has not answered. */
  readonly #unanswered = new Map<AppName, Set<unknown>>();

  constructor(settings: SettingsChange = {}) {
    super({ computerMicrophone: false, ...settings });
  }

  override connect(app: AppName): Bridge {
    const bridge = super.connect(app);
    // What a killed app has asked for may never be answered.
    const requests = new Set<unknown>();
    this.#unanswered.set(app, requests);
    // Its script is gone: it neither does nor hears anything any more.
    const isAlive = () => this.#unanswered.get(app) === requests;
    const answered: Record<string, Promise<unknown>> = {};
    return {
      ...bridge,
      call: (module, operation, args) =>
        new Promise((resolve, reject) => {
          if (!isAlive()) return;
          const answer = this.#take(app, bridge, module, operation, args);
          const inOrder = Promise.allSettled([answer, answered[module]]).then(([result]) => result);
          answered[module] = inOrder;
          inOrder.then((result) =>
            this.#reach(() => {
              if (!isAlive()) return;
              if (result.status === "fulfilled") resolve(result.value);
              else reject(result.reason);
            }),
          );
        }),
      listen: (next) =>
        bridge.listen((event, payload) => {
          if (event !== "network") {
            this.#reach(() => isAlive() && next(event, payload));
            return;
          }
          const { id } = payload as { id: number };
          const isReply = requests.delete(id);
          for (const delay of isReply ? this.responseDelays(id) : [0]) {
            const arrive = () => this.#reach(() => isAlive() && next(event, payload));
            if (delay > 0) setTimeout(arrive, delay);
            else arrive();
          }
        }),
    };
  }

  /** Every call fails for this long that begins with `step`: "StorageModule" or "StorageModule.set". */
  failFor(milliseconds: number, step: string): void {
    const outage = { step };
    this.#outages.add(outage);
    setTimeout(() => this.#outages.delete(outage), milliseconds);
  }

  /** For so many milliseconds the apps have no time for what the phone tells them. */
  stall(milliseconds: number): void {
    if (this.#held) return;
    this.#held = [];
    setTimeout(() => this.#letGo(), milliseconds);
  }

  #reach(run: () => void): void {
    if (this.#held) this.#held.push(run);
    else run();
  }

  /** One after the other: each comes to its end before the next. */
  #letGo(): void {
    const run = this.#held?.shift();
    run?.();
    if (run) nextTurn(() => this.#letGo());
    else this.#held = null;
  }

  /** Resolves when the server has nothing more to answer: only then may a test's clock run on. */
  async allResponded(): Promise<void> {
    const isAsked = () => [...this.#unanswered.values()].some(({ size }) => size > 0);
    while (isAsked()) await new Promise((resolve) => setImmediate(resolve));
  }

  async #take(
    app: AppName,
    bridge: Bridge,
    module: string,
    operation: string,
    args: unknown[],
  ): Promise<unknown> {
    const step = `${module}.${operation}`;
    const { delay = 0, isLost = false, ...trouble } = this.trouble(step);
    const fails =
      trouble.fails || [...this.#outages].some((outage) => step.startsWith(outage.step));
    if (step === "NetworkModule.request" && !fails) this.#unanswered.get(app)?.add(args[0]);
    if (step === "NetworkModule.close") this.#unanswered.get(app)?.delete(args[0]);
    const taken = fails ? undefined : bridge.call(module, operation, args);
    taken?.then(
      () => this.onStep(app, step, args),
      () => {},
    );
    if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
    if (fails || isLost) throw new Error(`The phone fails at ${step}.`);
    return taken;
  }
}
