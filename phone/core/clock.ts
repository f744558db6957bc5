/**
 * Provides the time and the timers of the simulated phone. Tests can replace the clock or use fake
 * timers.
 */
export interface Clock {
  now(): number;
  runAfter(delayMs: number, callback: () => void): () => void;
  /** Runs the callback in a new task after the current one has ended. */
  defer(callback: () => void): void;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  runAfter(delayMs, callback) {
    const timer = setTimeout(callback, delayMs);
    return () => clearTimeout(timer);
  },
  defer(callback) {
    if (typeof setImmediate === "function") setImmediate(callback);
    else deferInBrowser(callback);
  },
};

const deferredCallbacks: (() => void)[] = [];
let channel: MessageChannel | undefined;

// Use a message instead of `setTimeout`, because browsers can delay a timer of 0 ms by 4 ms.
function deferInBrowser(callback: () => void): void {
  if (!channel) {
    channel = new MessageChannel();
    channel.port1.onmessage = () => deferredCallbacks.shift()?.();
  }
  deferredCallbacks.push(callback);
  channel.port2.postMessage(null);
}
