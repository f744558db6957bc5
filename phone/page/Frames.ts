import { type AppName, KEYBOARD_ID } from "../contract";
import type { Phone } from "../core/Phone";
import type { FrameConnection } from "../react-native/bridge";

/** The frames that the apps' scripts run in, and each one's way to the phone. */
export class Frames {
  /** Both scripts have run. */
  readonly started: Promise<unknown>;
  readonly #waiting = new Map<AppName, () => void>();
  /** What happens when the keyboard has heard of it. */
  readonly #unheard: (() => void)[] = [];

  constructor(private readonly phone: Phone) {
    this.started = Promise.all([this.#start("main"), this.#start("keyboard")]);
    window.connectFrame = (app) => this.#connect(app);
  }

  document(app: AppName): Document | null | undefined {
    return document.querySelector<HTMLIFrameElement>(`iframe[name=${app}]`)?.contentDocument;
  }

  /** A fresh script with the same stored data. Resolves once it has run. */
  restart(app: AppName): Promise<void> {
    this.document(app)?.location.reload();
    return this.#start(app);
  }

  #start(app: AppName): Promise<void> {
    return new Promise((resolve) => this.#waiting.set(app, resolve));
  }

  #connect(app: AppName): FrameConnection {
    const { phone } = this;
    const { port1, port2 } = new MessageChannel();
    const bridge = phone.connect(app);
    bridge.listen((event, payload) => port1.postMessage({ event, payload: plain(payload) }));
    const hear = () => this.#unheard.shift()?.();
    if (app === "keyboard") {
      // The script before this one hears nothing any more.
      while (this.#unheard.length > 0) hear();
      phone.afterDelivery = (run) =>
        phone.clock.later(() => {
          this.#unheard.push(run);
          port1.postMessage({ isMark: true });
        });
    }
    return {
      modules: bridge.modules,
      port: port2,
      markHeard: hear,
      call(id, module, operation, args) {
        bridge.call(module, operation, args).then(
          (value) => port1.postMessage({ id, value: plain(value) }),
          (error) => port1.postMessage({ id, error }),
        );
      },
      touch: (event, touches) => {
        if (app === "keyboard") phone.emit(app, event, { keyboardId: KEYBOARD_ID, touches });
      },
      backNotHandled: () => phone.leaveMain(),
      registered: (components) => {
        if (app === "main") phone.main.start(components);
        else phone.keyboard.start();
        this.#waiting.get(app)?.();
      },
    };
  }
}

/** What crosses is plain data: no undefined members, no NaN. */
function plain(value: unknown): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : null;
  if (typeof value !== "object" || value === null || value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(plain);
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== undefined)
      .map(([key, member]) => [key, plain(member)]),
  );
}
