/**
 * What React Native offers apart from views, as the phone answers it. Nothing
 * here needs a page, so that the apps' logic runs in Node as well.
 */
import { useSyncExternalStore } from "react";
import type { AccessibilitySettings } from "../contract";
import type { NightMode, SystemConstants } from "../core/modules/SystemModule";
import { bridge } from "./bridge";

type Handler = (payload: never) => void;
interface Subscription {
  remove(): void;
}

const DEFAULTS: SystemConstants = {
  apiLevel: 34,
  screen: { width: 400, height: 880, scale: 2.75 },
  colorScheme: "light",
  appState: "background",
  accessibility: { screenReader: false, removeAnimations: false },
};
const system = { ...DEFAULTS, ...(bridge?.modules.SystemModule as Partial<SystemConstants>) };
const callPhone = (module: string, operation: string, ...args: unknown[]) => {
  if (!bridge) return Promise.reject(new Error("No phone is connected."));
  return bridge.call(module, operation, args);
};
export const callSystem = (operation: string, ...args: unknown[]) =>
  callPhone("SystemModule", operation, ...args);

// Events

const handlers = new Map<string, Set<Handler>>();

function listen(event: string, handler: Handler): Subscription {
  let known = handlers.get(event);
  if (!known) {
    known = new Set();
    handlers.set(event, known);
  }
  // A wrapper of its own, so that one function can listen twice.
  const own: Handler = (payload) => handler(payload);
  known.add(own);
  return { remove: () => known.delete(own) };
}

function emit(event: string, payload: unknown): void {
  for (const handler of [...(handlers.get(event) ?? [])]) {
    try {
      handler(payload as never);
    } catch (error) {
      // One failing listener must not keep the event from the others.
      reportError(error);
    }
  }
}

function reportError(error: unknown): void {
  if (typeof globalThis.reportError === "function") globalThis.reportError(error);
  else console.error(error);
}

bridge?.listen(emit);

export class NativeEventEmitter {
  // React Native wants the module here; all of them share one space of names.
  // biome-ignore lint/complexity/noUselessConstructor: part of the offered type
  constructor(_module?: unknown) {}

  addListener(event: string, handler: Handler): Subscription {
    return listen(event, handler);
  }

  removeAllListeners(event: string): void {
    handlers.delete(event);
  }

  listenerCount(event: string): number {
    return handlers.get(event)?.size ?? 0;
  }

  emit(event: string, payload?: unknown): void {
    emit(event, payload);
  }
}

export const DeviceEventEmitter = new NativeEventEmitter();

// Native modules

function moduleNamed(name: string): Record<string, unknown> | null {
  const constants = bridge?.modules[name];
  if (!constants) return null;
  return new Proxy<Record<string, unknown>>(
    { getConstants: () => constants },
    {
      get(target, operation) {
        if (typeof operation !== "string" || operation === "then") return undefined;
        target[operation] ??= (...args: unknown[]) => bridge?.call(name, operation, args);
        return target[operation];
      },
    },
  );
}

export const TurboModuleRegistry = {
  get: moduleNamed,
  getEnforcing(name: string): Record<string, unknown> {
    const module = moduleNamed(name);
    if (module) return module;
    if (bridge) throw new Error(`This phone has no module "${name}".`);
    // Without a phone (a test of plain functions) loading must not fail, only calls do.
    return new Proxy({ getConstants: () => ({}) } as Record<string, unknown>, {
      get: (target, operation) => target[operation as string] ?? callSystem,
    });
  },
};

export const NativeModules = new Proxy(
  {},
  { get: (_, name) => (typeof name === "string" ? (moduleNamed(name) ?? undefined) : undefined) },
);

// Platform and screen

export const Platform = {
  OS: "android",
  Version: system.apiLevel,
  isTV: false,
  isTesting: false,
  constants: { Version: system.apiLevel, reactNativeVersion: { major: 0, minor: 86, patch: 3 } },
  select: (choices: Record<string, unknown>) =>
    "android" in choices ? choices.android : "native" in choices ? choices.native : choices.default,
};

const screen = { ...system.screen, fontScale: 1 };

export const Dimensions = {
  get: (_name: "window" | "screen") => screen,
  set: () => {},
  addEventListener: (_: string, handler: Handler) => listen("didUpdateDimensions", handler),
};

export const useWindowDimensions = () => screen;

export const PixelRatio = {
  get: () => screen.scale,
  getFontScale: () => screen.fontScale,
  getPixelSizeForLayoutSize: (size: number) => Math.round(size * screen.scale),
  roundToNearestPixel: (size: number) => Math.round(size * screen.scale) / screen.scale,
  startDetecting: () => {},
};

// State of the app and of the phone

let appState = system.appState;
listen("appStateDidChange", ({ state }: { state: typeof appState }) => {
  appState = state;
});

export const AppState = {
  isAvailable: true,
  get currentState() {
    return appState;
  },
  addEventListener: (event: string, handler: (state: string) => void) =>
    event === "change"
      ? listen("appStateDidChange", ({ state }: { state: string }) => handler(state))
      : { remove: () => {} },
};

let colorScheme = system.colorScheme;
listen("appearanceDidChange", (now: { colorScheme: typeof colorScheme }) => {
  colorScheme = now.colorScheme;
});

export const Appearance = {
  getColorScheme: () => colorScheme,
  setColorScheme(mode: NightMode) {
    if (mode !== "unspecified") colorScheme = mode;
    callSystem("setNightMode", mode);
  },
  addChangeListener: (handler: Handler) => listen("appearanceDidChange", handler),
};

const watchAppearance = (changed: () => void) => {
  const subscription = Appearance.addChangeListener(changed);
  return () => subscription.remove();
};

export const useColorScheme = () =>
  useSyncExternalStore(watchAppearance, Appearance.getColorScheme, Appearance.getColorScheme);

let { accessibility } = system;
listen("accessibilityDidChange", (now: AccessibilitySettings) => {
  accessibility = now;
});

const ACCESSIBILITY_EVENTS: Record<string, keyof AccessibilitySettings> = {
  screenReaderChanged: "screenReader",
  accessibilityServiceChanged: "screenReader",
  reduceMotionChanged: "removeAnimations",
};

/** TalkBack asks apps to show their controls for at least this long. */
const TALKBACK_TIMEOUT_MS = 10_000;

export const AccessibilityInfo = {
  isScreenReaderEnabled: async () => accessibility.screenReader,
  isAccessibilityServiceEnabled: async () => accessibility.screenReader,
  isReduceMotionEnabled: async () => accessibility.removeAnimations,
  addEventListener(event: string, handler: (isOn: boolean) => void): Subscription {
    const setting = ACCESSIBILITY_EVENTS[event];
    if (!setting) return { remove: () => {} };
    let before = accessibility[setting];
    return listen("accessibilityDidChange", (now: AccessibilitySettings) => {
      if (now[setting] === before) return;
      before = now[setting];
      handler(before);
    });
  },
  getRecommendedTimeoutMillis: async (timeout: number) =>
    accessibility.screenReader ? Math.max(timeout, TALKBACK_TIMEOUT_MS) : timeout,
  announceForAccessibility(text: string): void {
    if (accessibility.screenReader) void callSystem("announce", text);
  },
};

// Links

export const Linking = {
  getInitialURL: () => callSystem("getInitialLink"),
  canOpenURL: (link: string) => callSystem("canOpenLink", link),
  openURL: (link: string) => callSystem("openLink", link),
  openSettings: () => callSystem("openSettings", "app"),
  sendIntent: (intent: string) =>
    intent === "android.settings.WIFI_SETTINGS"
      ? callSystem("openSettings", "network")
      : Promise.reject(new Error("Nothing on this phone takes that intent.")),
  addEventListener: (event: string, handler: Handler) => listen(event, handler),
};

// The back control and the soft keyboard

type BackHandlerFunction = () => boolean | null | undefined;
const backHandlers: BackHandlerFunction[] = [];

const modals: (() => void)[] = [];

/** A modal is shown: from now on the back control asks only that one. */
export function onBackInModal(close: () => void): () => void {
  modals.push(close);
  return () => void modals.splice(modals.indexOf(close), 1);
}

/** Asks the topmost modal, else the listeners, newest first; false when none of them took it. */
export function handleBack(): boolean {
  const close = modals.at(-1);
  close?.();
  if (close) return true;
  return [...backHandlers].reverse().some((handler) => handler() === true);
}

export const BackHandler = {
  exitApp: () => void callSystem("leaveApp"),
  addEventListener(_event: "hardwareBackPress", handler: BackHandlerFunction): Subscription {
    backHandlers.push(handler);
    return {
      remove() {
        const index = backHandlers.indexOf(handler);
        if (index >= 0) backHandlers.splice(index, 1);
      },
    };
  },
};

interface KeyboardMetrics {
  screenX: number;
  screenY: number;
  width: number;
  height: number;
}
let keyboardMetrics: KeyboardMetrics | undefined;
listen("keyboardDidShow", (event: { endCoordinates: KeyboardMetrics }) => {
  keyboardMetrics = event.endCoordinates;
});
listen("keyboardDidHide", () => {
  keyboardMetrics = undefined;
});

export const Keyboard = {
  addListener: (event: string, handler: Handler) => listen(event, handler),
  removeAllListeners: (event: string) => void handlers.delete(event),
  dismiss: () => void callSystem("dismissKeyboard"),
  isVisible: () => keyboardMetrics !== undefined,
  metrics: () => keyboardMetrics,
  scheduleLayoutAnimation: () => {},
};

// Dialogs

interface AlertButton {
  text?: string;
  onPress?: () => void;
}

export const Alert = {
  alert(title: string, text?: string, buttons: AlertButton[] = []): void {
    const choices = buttons.map((button) => button.text ?? "OK");
    const dialog = { title, text, choices: choices.length ? choices : ["OK"] };
    void callPhone("AlertModule", "show", dialog).then((choice) =>
      buttons[choices.indexOf(choice as string)]?.onPress?.(),
    );
  },
};

// Permissions

export const PermissionsAndroid = {
  PERMISSIONS: {
    RECORD_AUDIO: "android.permission.RECORD_AUDIO",
    POST_NOTIFICATIONS: "android.permission.POST_NOTIFICATIONS",
  },
  RESULTS: { GRANTED: "granted", DENIED: "denied", NEVER_ASK_AGAIN: "never_ask_again" },
  check: (permission: string) => callSystem("checkPermission", permission),
  request: (permission: string) => callPhone("PermissionPromptModule", "request", permission),
};

export const I18nManager = {
  isRTL: false,
  doLeftAndRightSwapInRTL: true,
  allowRTL: () => {},
  forceRTL: () => {},
  getConstants: () => ({ isRTL: false, doLeftAndRightSwapInRTL: true }),
};
