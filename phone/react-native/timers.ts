import { frameConnection } from "./bridge";
import { AppState, DeviceEventEmitter } from "./system";

type TimerCallback = (...args: unknown[]) => void;

/** Callbacks to run when the app resumes, such as those of expired timers, keyed by timer. */
const pausedTimerCallbacks = new Map<unknown, () => void>();

/**
 * Whether the app is paused. Always false in Node tests, because both apps share Node's timers
 * there.
 */
const isAppPaused = () => frameConnection !== null && AppState.currentState !== "active";

/** Runs the callback immediately, or once the app resumes if it is paused. */
export function runWhenResumed(callback: () => void, timer: unknown = callback): void {
  if (isAppPaused()) pausedTimerCallbacks.set(timer, callback);
  else callback();
}

/**
 * Pauses timers and animation frames while the app is paused, as React Native does on Android. This
 * also pauses animations.
 */
export function pauseTimersWithApp(): void {
  const { setTimeout, setInterval, clearTimeout, requestAnimationFrame, cancelAnimationFrame } =
    globalThis;
  const clearTimer = (timer?: number) => {
    pausedTimerCallbacks.delete(timer);
    clearTimeout(timer);
  };
  // Use separate keys, because an animation frame and a timer can have the same ID.
  const getAnimationFrameKey = (frameId: number) => `animation frame ${frameId}`;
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
        runWhenResumed(() => callback(performance.now()), getAnimationFrameKey(frameId)),
      );
      return frameId;
    },
    cancelAnimationFrame(frameId: number) {
      pausedTimerCallbacks.delete(getAnimationFrameKey(frameId));
      cancelAnimationFrame(frameId);
    },
  });

  const runPausedTimerCallback = (timer: unknown) => {
    const callback = pausedTimerCallbacks.get(timer);
    if (!callback || isAppPaused()) return;
    pausedTimerCallbacks.delete(timer);
    callback();
  };
  DeviceEventEmitter.addListener("appStateDidChange", () => {
    // Run the callbacks in later tasks, because the listeners of `AppState` must be notified first.
    if (!isAppPaused())
      for (const timer of pausedTimerCallbacks.keys()) setTimeout(runPausedTimerCallback, 0, timer);
  });
}
