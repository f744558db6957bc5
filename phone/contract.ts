/** Types and constants that the simulator shares with the app runtimes. */
import type { Attribution } from "../src/foundation/native/InstallAttributionModule";

export type AppName = "main" | "keyboard";

/** Connects an app's runtime to the native modules of the simulated phone. */
export interface NativeBridge {
  /** The constants of all native modules, by module name. */
  readonly moduleConstants: Readonly<Record<string, Record<string, unknown>>>;
  /**
   * Calls a native module. Results arrive in a later task, and for each module in the order of the
   * calls.
   */
  call(module: string, operation: string, args: unknown[]): Promise<unknown>;
  /** Sets the function that receives all native events, in the order in which they happened. */
  setEventListener(listener: (event: string, payload: unknown) => void): void;
}

/** Sends an event to the app that a module instance belongs to. */
export type Emit = (event: string, payload: unknown) => void;

export interface LogEntry {
  time: number;
  app: AppName;
  kind: "call" | "event";
  name: string;
  detail: unknown;
}

export type PermissionState = "granted" | "denied" | "blocked";

/** Settings and conditions of the simulated phone, which the user and the tests can change. */
export interface PhoneSettings {
  online: boolean;
  darkMode: boolean;
  locales: string[];
  permissions: { microphone: PermissionState; notifications: PermissionState };
  keyboardEnabled: boolean;
  keyboardActive: boolean;
  /** How long the host app takes to report an edit, in milliseconds. */
  reportDelay: number;
  /** How many UTF-16 code units before and after the selection the host app reports. */
  textWindow: number;
  host: { bundleId: string; returnType: number; keyboardType: number };
  accessibility: AccessibilitySettings;
  mainAppSuspended: boolean;
  /** The storage space for the apps' files, in bytes. */
  diskSize: number;
  /**
   * Whether the simulated phone records the computer's microphone. If false, it records only audio
   * that is played into it.
   */
  computerMicrophone: boolean;
  /** Whether another app is using the microphone. */
  microphoneTaken: boolean;
  /** Whether a phone call is using the microphone. */
  phoneCall: boolean;
  /** Whether opening the microphone fails. */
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

/** Accessibility settings of Android that the user has turned on. */
export interface AccessibilitySettings {
  /**
   * Whether TalkBack is on. With TalkBack, a press reaches the apps as a click, without touch
   * events.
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
