import { frameConnection } from "./bridge";
import { AppState, DeviceEventEmitter } from "./system";

type TimerCallback = (...args: unknown[]) => void;

/** Callbacks that came due while the app was paused, by timer. */
const dueCallbacks = new Map<unknown, () => void>();

/** Always false in Node tests, where both apps share the timers of Node. */
const isAppPaused = () => frameConnection !== null && AppState.currentState !== "active";

/** Runs the callback now, or when the app is resumed. */
export function runWhenResumed(callback: () => void, timer: unknown = callback): void {
  if (isAppPaused()) dueCallbacks.set(timer, callback);
  else callback();
}

/**
 * Makes timers and animation frames run only while the app is resumed, as in React Native on
 * Android. This also pauses animations.
 */
export function pauseTimersWithApp(): void {
  const { setTimeout, setInterval, clearTimeout, requestAnimationFrame, cancelAnimationFrame } =
    globalThis;
  const clearTimer = (timer?: number) => {
    dueCallbacks.delete(timer);
    clearTimeout(timer);
  };
  // Animation frames and timers have separate IDs, so the same number can occur in both.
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
    // The listeners of `AppState` must be notified before the callbacks run. Each callback gets its
    // own task, like a timer.
    if (!isAppPaused())
      for (const timer of dueCallbacks.keys()) setTimeout(runDueCallback, 0, timer);
  });
}
