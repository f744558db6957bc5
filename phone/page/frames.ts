import type { AppName } from "../contract";
import { KEYBOARD_ID } from "../contract";
import type { Phone } from "../core/Phone";
import type { FrameConnection } from "../react-native/bridge";

/** Gives each app's frame its way to the phone. Resolves per app once its runtime has started. */
export function serveFrames(phone: Phone, started: (app: AppName) => void): void {
  window.connectFrame = (app): FrameConnection => {
    const { port1, port2 } = new MessageChannel();
    const bridge = phone.connect(app);
    bridge.listen((event, payload) => port1.postMessage({ event, payload: plain(payload) }));
    return {
      modules: bridge.modules,
      port: port2,
      call(id, module, operation, args) {
        bridge.call(module, operation, args).then(
          (value) => port1.postMessage({ id, value: plain(value) }),
          (error) => port1.postMessage({ id, error }),
        );
      },
      touch: (event, touches) => {
        if (app === "keyboard") phone.emit(app, event, { keyboardId: KEYBOARD_ID, touches });
      },
      backNotHandled: () => phone.home(),
      registered(components) {
        if (app === "main") phone.mainComponents = components;
        started(app);
      },
    };
  };
}

/** What crosses is plain data: no undefined members, no NaN. */
export function plain(value: unknown): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : null;
  if (typeof value !== "object" || value === null || value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(plain);
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== undefined)
      .map(([key, member]) => [key, plain(member)]),
  );
}
