import { createContext, Script } from "node:vm";

/**
 * Starts an app's script with nothing but what a phone's engine has: the language
 * itself and the native modules. Throws for what the script misses there.
 */
export function startOnPhone(script, name) {
  const modules = new Map();
  const phone = createContext({
    console: { ...console, log() {}, warn() {} },
    __turboModuleProxy(module) {
      if (!modules.has(module)) modules.set(module, nativeModule());
      return modules.get(module);
    },
  });
  new Script(script, { filename: name }).runInContext(phone);
  // Without it no dictation gets an id, and no request a signature.
  new Script("crypto.getRandomValues(new Uint8Array(16))").runInContext(phone);
}

/** Has every operation, and answers nothing. */
function nativeModule() {
  const known = { getConstants: () => ({}), getRandomBase64: () => "" };
  return new Proxy(known, { get: (_, name) => known[name] ?? (() => undefined) });
}
