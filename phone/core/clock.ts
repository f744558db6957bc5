/** The phone's own timing. Tests may hand in another one, or replace the globals. */
export interface Clock {
  now(): number;
  after(milliseconds: number, run: () => void): () => void;
  /** Runs in a later task: never within the caller's own. */
  later(run: () => void): void;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  after(milliseconds, run) {
    const timer = setTimeout(run, milliseconds);
    return () => clearTimeout(timer);
  },
  later(run) {
    if (typeof setImmediate === "function") setImmediate(run);
    else laterInPage(run);
  },
};

const waiting: (() => void)[] = [];
let channel: MessageChannel | undefined;

// A timer of 0 ms may come 4 ms late in a browser; a message does not.
function laterInPage(run: () => void): void {
  if (!channel) {
    channel = new MessageChannel();
    channel.port1.onmessage = () => waiting.shift()?.();
  }
  waiting.push(run);
  channel.port2.postMessage(null);
}
