// What an app finds on a phone before its own script: the language and the native
// modules, nothing else. Written for the engine that runs it, which is older than
// the one on phones, and is given here what those have.
globalThis.console = {
  log() {},
  warn() {},
  info() {},
  debug() {},
  error(...what) {
    print(...what);
  },
};

const size = { width: 400, height: 880, scale: 2, fontScale: 1 };
const constants = {
  Dimensions: { window: size },
  initialWindowMetrics: { frame: { x: 0, y: 0, ...size }, insets: {} },
};
/** What an app waits for before its first page. Every other operation never answers. */
const answers = {
  getConstants: () => constants,
  getColorScheme: () => "light",
  getRandomBase64: () => "",
  now: () => Date.now(),
  getLocales: () => Promise.resolve([]),
  get: (_store, keys) => Promise.resolve(Object.fromEntries(keys.map((key) => [key, null]))),
  set: () => Promise.resolve(),
  queueMicrotask: (run) => Promise.resolve().then(run),
  reportException: ({ message }) => print(message),
  /** An app reports an error. */
  send: ({ message }) => Promise.resolve(print(`reported: ${message}`)),
};
const never = () => new Promise(() => {});
const anyModule = new Proxy({}, { get: (_, operation) => answers[operation] || never });
const featureFlags = new Proxy({}, { get: () => () => false });
globalThis.__turboModuleProxy = (name) => (/FeatureFlags/.test(name) ? featureFlags : anyModule);

function give(owner, members) {
  for (const name of Object.keys(members)) {
    if (name in owner) continue;
    const value = members[name];
    Object.defineProperty(owner, name, { value, writable: true, configurable: true });
  }
}

function at(index) {
  return this[index < 0 ? this.length + index : index];
}

function changed(list, change) {
  const copy = [...list];
  change(copy);
  return copy;
}

give(String.prototype, { at });
give(Object.getPrototypeOf(Uint8Array.prototype), { at });
give(Array.prototype, {
  at,
  toReversed() {
    return [...this].reverse();
  },
  toSorted(compare) {
    return [...this].sort(compare);
  },
  toSpliced(...change) {
    return changed(this, (copy) => copy.splice(...change));
  },
  with(index, value) {
    return changed(this, (copy) => copy.splice(index, 1, value));
  },
});

const settle = (promise) =>
  Promise.resolve(promise).then(
    (value) => ({ status: "fulfilled", value }),
    (reason) => ({ status: "rejected", reason }),
  );
give(Promise, { allSettled: (promises) => Promise.all([...promises].map(settle)) });

function TextEncoder() {}
TextEncoder.prototype.encode = (text) => {
  const bytes = encodeURIComponent(text).match(/%..|./g) || [];
  return Uint8Array.from(bytes, (byte) =>
    byte.length > 1 ? Number(`0x${byte.slice(1)}`) : byte.charCodeAt(0),
  );
};
give(globalThis, { TextEncoder });
