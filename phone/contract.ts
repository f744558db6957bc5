/** What the phone's parts and the app runtimes agree on. */
import type { Attribution } from "../src/foundation/native/InstallAttributionModule";

export type AppName = "main" | "keyboard";

/** One app's way to the phone's native side. */
export interface NativeBridge {
  /** Every module the phone has, with its constants. */
  readonly moduleConstants: Readonly<Record<string, Record<string, unknown>>>;
  /** Settles in a later task, in the order of the calls to one module. */
  call(module: string, operation: string, args: unknown[]): Promise<unknown>;
  /** Events arrive in the order in which they happened. */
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

/** What a person can change on a phone, and what tests change too. */
export interface PhoneSettings {
  online: boolean;
  darkMode: boolean;
  locales: string[];
  permissions: { microphone: PermissionState; notifications: PermissionState };
  keyboardEnabled: boolean;
  keyboardActive: boolean;
  /** How long the host field's report lags behind an edit, in milliseconds. */
  reportDelay: number;
  /** How many units of text around the caret the host reports. */
  textWindow: number;
  host: { bundleId: string; returnType: number; keyboardType: number };
  accessibility: AccessibilitySettings;
  mainAppSuspended: boolean;
  /** How much its files may take, in bytes. */
  diskSize: number;
  /** Off, the phone hears only the sounds that are played into it. */
  computerMicrophone: boolean;
  /** Another app holds the microphone. */
  microphoneTaken: boolean;
  /** A phone call holds the microphone. */
  phoneCall: boolean;
  /** The microphone does not start. */
  microphoneBroken: boolean;
  /** How long the microphone takes to open, and a recording to be finished, in milliseconds. */
  openDelay: number;
  finishDelay: number;
  /** What is said to have led to the installation. */
  attribution: Attribution | null;
  apiLevel: number;
  brand: string;
  model: string;
  screen: { width: number; height: number; scale: number };
}

/** What the user has switched on in Android's accessibility settings. */
export interface AccessibilitySettings {
  /** TalkBack: a finger on the screen explores it, and presses arrive without a touch. */
  screenReader: boolean;
  removeAnimations: boolean;
}

/** A part of the settings; those that are objects may be partial too. */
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
