import { frame } from "./bridge";
import { AppState, DeviceEventEmitter } from "./system";

type Callback = (...args: unknown[]) => void;

/** What has come due while the app was paused, by its timer. */
const due = new Map<unknown, () => void>();

/** In tests both apps share the timers of Node, which nothing pauses. */
const isPaused = () => frame !== null && AppState.currentState !== "active";

/** Runs the callback now, or as soon as the app is resumed. */
export function whenResumed(run: () => void, timer: unknown = run): void {
  if (isPaused()) due.set(timer, run);
  else run();
}

/**
 * Timers and animation frames as React Native has them on Android: they run only
 * while the app is resumed. Its animations are made of them.
 */
export function pauseTimersWithApp(): void {
  const { setTimeout, setInterval, clearTimeout, requestAnimationFrame, cancelAnimationFrame } =
    globalThis;
  const clear = (timer?: number) => {
    due.delete(timer);
    clearTimeout(timer);
  };
  // The browser numbers animation frames apart from timers.
  const nameOf = (request: number) => `animation frame ${request}`;
  Object.assign(globalThis, {
    setTimeout(run: Callback, delay?: number, ...args: unknown[]) {
      const timer = setTimeout(() => whenResumed(() => run(...args), timer), delay);
      return timer;
    },
    setInterval(run: Callback, delay?: number, ...args: unknown[]) {
      const timer = setInterval(() => whenResumed(() => run(...args), timer), delay);
      return timer;
    },
    clearTimeout: clear,
    clearInterval: clear,
    requestAnimationFrame(run: FrameRequestCallback) {
      const request = requestAnimationFrame(() =>
        whenResumed(() => run(performance.now()), nameOf(request)),
      );
      return request;
    },
    cancelAnimationFrame(request: number) {
      due.delete(nameOf(request));
      cancelAnimationFrame(request);
    },
  });

  const runDue = (timer: unknown) => {
    const run = due.get(timer);
    if (!run || isPaused()) return;
    due.delete(timer);
    run();
  };
  DeviceEventEmitter.addListener("appStateDidChange", () => {
    // The listeners hear first that the app is back. Each timer has a task of its own.
    if (!isPaused()) for (const timer of due.keys()) setTimeout(runDue, 0, timer);
  });
}
