// What an app finds on a phone before its own script: the language and the native
// modules, nothing else. Written for the engine that runs it, which is older than
// the one on phones, and is given here what those have.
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
/** What an app waits for before its first page. Every other operation never answers. */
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
  /** An app reports an error. */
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
