import type { AppName, Bridge, SettingsChange } from "../contract";
import { TestPhone } from "./phone";

export interface Trouble {
  /** In milliseconds, before the answer. Later ones of the same module wait for it. */
  delay?: number;
  fails?: boolean;
}

/** A phone whose steps take time and fail, as the test says. Apps can be killed. */
export class RoughPhone extends TestPhone {
  /** Asked at each step of an app: "StorageModule.set". */
  trouble: (step: string) => Trouble = () => ({});
  /** Told of each step that has taken effect. */
  onStep: (app: AppName, step: string, args: unknown[]) => void = () => {};
  /** When the answer to a request arrives, in milliseconds after the server gave it; once for each number. */
  arrivals: () => number[] = () => [0];
  /** The requests that the server has not answered. */
  readonly #requests = new Set<unknown>();
  readonly #lives = new Map<AppName, object>();

  constructor(settings: SettingsChange = {}) {
    super({ computerMicrophone: false, ...settings });
  }

  override connect(app: AppName): Bridge {
    const bridge = super.connect(app);
    const life = {};
    this.#lives.set(app, life);
    // A killed app's script is gone: it neither does nor hears anything any more.
    const isAlive = () => this.#lives.get(app) === life;
    const answered: Record<string, Promise<unknown>> = {};
    return {
      ...bridge,
      call: (module, operation, args) =>
        new Promise((resolve, reject) => {
          if (!isAlive()) return;
          const answer = this.#take(app, bridge, module, operation, args);
          const inOrder = Promise.allSettled([answer, answered[module]]);
          answered[module] = inOrder;
          inOrder.then(([result]) => {
            if (!isAlive()) return;
            if (result.status === "fulfilled") resolve(result.value);
            else reject(result.reason);
          });
        }),
      listen: (next) =>
        bridge.listen((event, payload) => {
          if (event !== "network") return isAlive() && next(event, payload);
          const { id } = payload as { id: number };
          const isReply = this.#requests.delete(`${app} ${id}`);
          for (const delay of isReply ? this.arrivals() : [0]) {
            const arrive = () => isAlive() && next(event, payload);
            if (delay > 0) setTimeout(arrive, delay);
            else arrive();
          }
        }),
    };
  }

  /** Resolves when the server has nothing more to answer: only then may a test's clock run on. */
  async served(): Promise<void> {
    while (this.#requests.size > 0) await new Promise((resolve) => setImmediate(resolve));
  }

  async #take(
    app: AppName,
    bridge: Bridge,
    module: string,
    operation: string,
    args: unknown[],
  ): Promise<unknown> {
    const step = `${module}.${operation}`;
    const { delay = 0, fails = false } = this.trouble(step);
    if (step === "NetworkModule.request") this.#requests.add(`${app} ${args[0]}`);
    if (step === "NetworkModule.close") this.#requests.delete(`${app} ${args[0]}`);
    const taken = fails ? undefined : bridge.call(module, operation, args);
    taken?.then(
      () => this.onStep(app, step, args),
      () => {},
    );
    if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
    if (fails) throw new Error(`The phone fails at ${step}.`);
    return taken;
  }
}
