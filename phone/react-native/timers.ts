import { frameConnection } from "./bridge";
import { AppState, DeviceEventEmitter } from "./system";

type TimerCallback = (...args: unknown[]) => void;

/** What has come due while the app was paused, by its timer. */
const dueCallbacks = new Map<unknown, () => void>();

/** In tests both apps share the timers of Node, which nothing pauses. */
const isAppPaused = () => frameConnection !== null && AppState.currentState !== "active";

/** Runs the callback now, or as soon as the app is resumed. */
export function runWhenResumed(callback: () => void, timer: unknown = callback): void {
  if (isAppPaused()) dueCallbacks.set(timer, callback);
  else callback();
}

/**
 * Timers and animation frames as React Native has them on Android: they run only
 * while the app is resumed. Its animations are made of them.
 */
export function pauseTimersWithApp(): void {
  const { setTimeout, setInterval, clearTimeout, requestAnimationFrame, cancelAnimationFrame } =
    globalThis;
  const clearTimer = (timer?: number) => {
    dueCallbacks.delete(timer);
    clearTimeout(timer);
  };
  // The browser numbers animation frames apart from timers.
  const getFrameKey = (frameId: number) => `animation frame ${frameId}`;
  Object.assign(globalThis, {
    setTimeout(callback: TimerCallback, delay?: number, ...args: unknown[]) {
      const timer = setTimeout(() => runWhenResumed(() => callback(...args), timer), delay);
      return timer;
    },
    setInterval(callback: TimerCallback, delay?: number, ...args: unknown[]) {
      const timer = setInterval(() => runWhenResumed(() => callback(...args), timer), delay);
      return timer;
    },
    clearTimeout: clearTimer,
    clearInterval: clearTimer,
    requestAnimationFrame(callback: FrameRequestCallback) {
      const frameId = requestAnimationFrame(() =>
        runWhenResumed(() => callback(performance.now()), getFrameKey(frameId)),
      );
      return frameId;
    },
    cancelAnimationFrame(frameId: number) {
      dueCallbacks.delete(getFrameKey(frameId));
      cancelAnimationFrame(frameId);
    },
  });

  const runDueCallback = (timer: unknown) => {
    const callback = dueCallbacks.get(timer);
    if (!callback || isAppPaused()) return;
    dueCallbacks.delete(timer);
    callback();
  };
  DeviceEventEmitter.addListener("appStateDidChange", () => {
    // The listeners hear first that the app is back. Each timer has a task of its own.
    if (!isAppPaused())
      for (const timer of dueCallbacks.keys()) setTimeout(runDueCallback, 0, timer);
  });
}
