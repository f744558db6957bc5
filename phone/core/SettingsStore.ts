import type { PhoneSettings, SettingsChange } from "../contract";

export const DEFAULT_SETTINGS: PhoneSettings = {
  online: true,
  darkMode: false,
  locales: ["en-US"],
  permissions: { microphone: "granted", notifications: "granted" },
  keyboardEnabled: true,
  keyboardActive: true,
  reportDelay: 0,
  textWindow: 1000,
  host: { bundleId: "com.example.notes", returnType: 0, keyboardType: 0 },
  accessibility: { screenReader: false, removeAnimations: false },
  mainAppSuspended: false,
  diskSize: 2 * 1024 ** 3,
  computerMicrophone: true,
  microphoneTaken: false,
  phoneCall: false,
  microphoneBroken: false,
  openDelay: 0,
  finishDelay: 0,
  attribution: {
    network: "Organic",
    campaign: "Stand-in",
    adgroup: "Developers",
    creative: "README",
  },
  apiLevel: 34,
  brand: "generic",
  model: "Stand-in",
  screen: { width: 400, height: 880, scale: 2.75 },
};

/** The settings of a phone on which Talvoran has just been installed. */
export const NEW_USER_SETTINGS: SettingsChange = {
  keyboardEnabled: false,
  keyboardActive: false,
  permissions: { microphone: "denied", notifications: "denied" },
};

type SettingsListener = (current: PhoneSettings, previous: PhoneSettings) => void;

export class SettingsStore {
  #current: PhoneSettings;
  readonly #listeners = new Set<SettingsListener>();

  constructor(changes: SettingsChange = {}) {
    this.#current = mergeSettings(DEFAULT_SETTINGS, changes);
  }

  get current(): PhoneSettings {
    return this.#current;
  }

  update(change: SettingsChange): void {
    const previous = this.#current;
    this.#current = mergeSettings(previous, change);
    for (const listener of [...this.#listeners]) listener(this.#current, previous);
  }

  subscribe(listener: SettingsListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }
}

function mergeSettings(settings: PhoneSettings, changes: SettingsChange): PhoneSettings {
  const result: Record<string, unknown> = { ...settings };
  for (const [key, value] of Object.entries(changes)) {
    if (value === undefined) continue;
    if (!(key in settings)) throw new Error(`The simulated phone has no setting "${key}".`);
    const isObject = typeof value === "object" && value !== null && !Array.isArray(value);
    result[key] = isObject ? { ...(result[key] as object), ...value } : value;
  }
  return result as unknown as PhoneSettings;
}
