/** The phone's own timing. Tests may hand in another one, or replace the globals. */
export interface Clock {
  now(): number;
  runAfter(delayMs: number, callback: () => void): () => void;
  /** Runs in a later task: never within the caller's own. */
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

// A timer of 0 ms may come 4 ms late in a browser; a message does not.
function deferInBrowser(callback: () => void): void {
  if (!channel) {
    channel = new MessageChannel();
    channel.port1.onmessage = () => deferredCallbacks.shift()?.();
  }
  deferredCallbacks.push(callback);
  channel.port2.postMessage(null);
}
