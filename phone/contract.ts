/** Types and constants that the parts of the simulator share. Tests use them, too. */
import type { Attribution } from "../src/foundation/native/InstallAttributionModule";

export type AppName = "main" | "keyboard";

/** Connects an app to the native modules of the simulated phone. */
export interface NativeBridge {
  /** The constants of all native modules, keyed by module name. */
  readonly moduleConstants: Readonly<Record<string, Record<string, unknown>>>;
  /**
   * Calls a method of a native module. Results always arrive in a later task, and in call order for
   * each module.
   */
  call(module: string, operation: string, args: unknown[]): Promise<unknown>;
  /** Sets the listener that receives all native events, in order. */
  setEventListener(listener: (event: string, payload: unknown) => void): void;
}

/** Sends an event from a native module to its app. */
export type Emit = (event: string, payload: unknown) => void;

export interface LogEntry {
  time: number;
  app: AppName;
  kind: "call" | "event";
  name: string;
  detail: unknown;
}

export type PermissionState = "granted" | "denied" | "blocked";

/**
 * Settings of the simulated phone, and conditions such as a phone call. The user and the tests can
 * change them.
 */
export interface PhoneSettings {
  online: boolean;
  darkMode: boolean;
  locales: string[];
  permissions: { microphone: PermissionState; notifications: PermissionState };
  keyboardEnabled: boolean;
  keyboardActive: boolean;
  /** How long the host app takes to report a text change to the keyboard, in milliseconds. */
  reportDelay: number;
  /** Number of UTF-16 code units that the host app reports on each side of the selection. */
  textWindow: number;
  host: { bundleId: string; returnType: number; keyboardType: number };
  accessibility: AccessibilitySettings;
  mainAppSuspended: boolean;
  /** Storage space for the apps' files, in bytes. */
  diskSize: number;
  /**
   * Whether the simulated phone records the computer's microphone. If false, it records only audio
   * that the simulator plays into it.
   */
  computerMicrophone: boolean;
  /** Whether another app is using the microphone. */
  microphoneTaken: boolean;
  /** Whether a phone call is using the microphone. */
  phoneCall: boolean;
  /** Whether the microphone is broken and can't be opened. */
  microphoneBroken: boolean;
  /** How long the microphone takes to open, in milliseconds. */
  openDelay: number;
  /** How long the recorder takes to finish a recording, in milliseconds. */
  finishDelay: number;
  /**
   * The advertising campaign that led to the installation, as the attribution service reports it.
   */
  attribution: Attribution | null;
  apiLevel: number;
  brand: string;
  model: string;
  screen: { width: number; height: number; scale: number };
}

/** Android's accessibility settings. */
export interface AccessibilitySettings {
  /**
   * Whether TalkBack is on. When the user presses a view with TalkBack, the app receives a click
   * instead of touch events.
   */
  screenReader: boolean;
  removeAnimations: boolean;
}

/** A partial update of the settings. Nested objects can be partial, too. */
export type SettingsChange = {
  [Key in keyof PhoneSettings]?: PhoneSettings[Key] extends unknown[]
    ? PhoneSettings[Key]
    : PhoneSettings[Key] extends object
      ? Partial<PhoneSettings[Key]>
      : PhoneSettings[Key];
};

export type ForegroundApp = "home" | "notes" | "main" | "settings";

export const MAIN_APP_ID = "com.talvoran.mobile";
export const KEYBOARD_ID = "com.talvoran.mobile.keyboard";
export const KEYBOARD_HEIGHT = 292;
