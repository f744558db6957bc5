import { type AppName, KEYBOARD_ID } from "../contract";
import type { Phone } from "../core/Phone";
import type { FrameConnection } from "../react-native/bridge";

/** The apps' iframes and their connections to the simulated phone. */
export class AppFrames {
  /** Resolves when the scripts of both apps have run. */
  readonly scriptsLoaded: Promise<unknown>;
  readonly #loadCallbacks = new Map<AppName, () => void>();
  /** Callbacks for the marker messages that the keyboard has not acknowledged yet. */
  readonly #deliveryCallbacks: (() => void)[] = [];

  constructor(private readonly phone: Phone) {
    this.scriptsLoaded = Promise.all([
      this.#waitForScriptLoad("main"),
      this.#waitForScriptLoad("keyboard"),
    ]);
    window.connectFrame = (app) => this.#connectFrame(app);
  }

  getDocument(app: AppName): Document | null | undefined {
    return document.querySelector<HTMLIFrameElement>(`iframe[name=${app}]`)?.contentDocument;
  }

  /** Restarts an app's script and keeps the app's stored data. Resolves when the script has run. */
  restart(app: AppName): Promise<void> {
    this.getDocument(app)?.location.reload();
    return this.#waitForScriptLoad(app);
  }

  #waitForScriptLoad(app: AppName): Promise<void> {
    return new Promise((resolve) => this.#loadCallbacks.set(app, resolve));
  }

  #connectFrame(app: AppName): FrameConnection {
    const { phone } = this;
    const { port1, port2 } = new MessageChannel();
    const bridge = phone.connect(app);
    bridge.setEventListener((event, payload) =>
      port1.postMessage({ event, payload: toPlainData(payload) }),
    );
    const acknowledgeDeliveryMarker = () => this.#deliveryCallbacks.shift()?.();
    if (app === "keyboard") {
      // The previous script can't acknowledge its marker messages any more, so call their callbacks
      // now.
      while (this.#deliveryCallbacks.length > 0) acknowledgeDeliveryMarker();
      phone.afterDelivery = (callback) =>
        phone.clock.defer(() => {
          this.#deliveryCallbacks.push(callback);
          port1.postMessage({ isDeliveryMarker: true });
        });
    }
    return {
      moduleConstants: bridge.moduleConstants,
      port: port2,
      acknowledgeDeliveryMarker,
      call(id, module, operation, args) {
        bridge.call(module, operation, args).then(
          (value) => port1.postMessage({ id, value: toPlainData(value) }),
          (error) => port1.postMessage({ id, error }),
        );
      },
      sendTouch: (event, touches) => {
        if (app === "keyboard") phone.emit(app, event, { keyboardId: KEYBOARD_ID, touches });
      },
      onBackNotHandled: () => phone.leaveMainApp(),
      onComponentsRegistered: (components) => {
        if (app === "main") phone.main.onScriptLoaded(components);
        else phone.keyboard.onScriptLoaded();
        this.#loadCallbacks.get(app)?.();
      },
    };
  }
}

/**
 * Converts a value to data that React Native can pass between native code and JavaScript. Omits
 * undefined properties, and replaces NaN and infinite numbers with null.
 */
function toPlainData(value: unknown): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : null;
  if (typeof value !== "object" || value === null || value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(toPlainData);
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, memberValue]) => memberValue !== undefined)
      .map(([key, memberValue]) => [key, toPlainData(memberValue)]),
  );
}
