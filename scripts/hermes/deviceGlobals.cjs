// Defines the globals that exist on a device before an app's own script runs: the native modules,
// and the JavaScript features that the test engine lacks. The test engine is older than the one on
// devices, so this file itself must not use newer features.
globalThis.console = {
  log() {},
  warn() {},
  info() {},
  debug() {},
  error(...args) {
    print(...args);
  },
};

const screenSize = { width: 400, height: 880, scale: 2, fontScale: 1 };
const nativeConstants = {
  Dimensions: { window: screenSize },
  initialWindowMetrics: { frame: { x: 0, y: 0, ...screenSize }, insets: {} },
};
/**
 * Methods whose results an app needs before it can render its first screen. All other methods
 * return a promise that never resolves.
 */
const nativeMethods = {
  getConstants: () => nativeConstants,
  getColorScheme: () => "light",
  getRandomBase64: () => "",
  now: () => Date.now(),
  getLocales: () => Promise.resolve([]),
  get: (_store, keys) => Promise.resolve(Object.fromEntries(keys.map((key) => [key, null]))),
  set: () => Promise.resolve(),
  queueMicrotask: (run) => Promise.resolve().then(run),
  reportException: ({ message }) => print(message),
  /** The app calls this to report an error. */
  send: ({ message }) => Promise.resolve(print(`reported: ${message}`)),
};
const neverResolve = () => new Promise(() => {});
const nativeModule = new Proxy(
  {},
  { get: (_, operation) => nativeMethods[operation] || neverResolve },
);
const featureFlags = new Proxy({}, { get: () => () => false });
globalThis.__turboModuleProxy = (name) => (/FeatureFlags/.test(name) ? featureFlags : nativeModule);

function addMissingMembers(owner, members) {
  for (const name of Object.keys(members)) {
    if (name in owner) continue;
    const value = members[name];
    Object.defineProperty(owner, name, { value, writable: true, configurable: true });
  }
}

function at(index) {
  return this[index < 0 ? this.length + index : index];
}

function copyAndChange(list, change) {
  const copy = [...list];
  change(copy);
  return copy;
}

addMissingMembers(String.prototype, { at });
addMissingMembers(Object.getPrototypeOf(Uint8Array.prototype), { at });
addMissingMembers(Array.prototype, {
  at,
  toReversed() {
    return [...this].reverse();
  },
  toSorted(compare) {
    return [...this].sort(compare);
  },
  toSpliced(...change) {
    return copyAndChange(this, (copy) => copy.splice(...change));
  },
  with(index, value) {
    return copyAndChange(this, (copy) => copy.splice(index, 1, value));
  },
});

const toSettledResult = (promise) =>
  Promise.resolve(promise).then(
    (value) => ({ status: "fulfilled", value }),
    (reason) => ({ status: "rejected", reason }),
  );
addMissingMembers(Promise, {
  allSettled: (promises) => Promise.all([...promises].map(toSettledResult)),
});

function TextEncoder() {}
TextEncoder.prototype.encode = (text) => {
  const bytes = encodeURIComponent(text).match(/%..|./g) || [];
  return Uint8Array.from(bytes, (byte) =>
    byte.length > 1 ? Number(`0x${byte.slice(1)}`) : byte.charCodeAt(0),
  );
};
addMissingMembers(globalThis, { TextEncoder });
