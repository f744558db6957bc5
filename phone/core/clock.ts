/**
 * The time and the timers of the simulated phone. Tests can replace the clock or use fake timers.
 */
export interface Clock {
  now(): number;
  runAfter(delayMs: number, callback: () => void): () => void;
  /** Runs the callback in a later task, never before the current one has ended. */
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

// A timer of 0 ms can take 4 ms in a browser. A message takes no such delay.
function deferInBrowser(callback: () => void): void {
  if (!channel) {
    channel = new MessageChannel();
    channel.port1.onmessage = () => deferredCallbacks.shift()?.();
  }
  deferredCallbacks.push(callback);
  channel.port2.postMessage(null);
}
