/**
 * React Native's APIs other than views, connected to the simulated phone. This file doesn't need a
 * DOM, so that the apps' logic also runs in Node.
 */
import { useSyncExternalStore } from "react";
import type { AccessibilitySettings } from "../contract";
import type { NightMode, SystemConstants } from "../core/modules/SystemModule";
import { bridge } from "./bridge";

type EventHandler = (payload: never) => void;
interface Subscription {
  remove(): void;
}

const DEFAULT_CONSTANTS: SystemConstants = {
  apiLevel: 34,
  screen: { width: 400, height: 880, scale: 2.75 },
  colorScheme: "light",
  appState: "background",
  accessibility: { screenReader: false, removeAnimations: false },
};
const systemConstants = {
  ...DEFAULT_CONSTANTS,
  ...(bridge?.moduleConstants.SystemModule as Partial<SystemConstants>),
};
const callModule = (module: string, operation: string, ...args: unknown[]) => {
  if (!bridge) return Promise.reject(new Error("No simulated phone is connected."));
  return bridge.call(module, operation, args);
};
export const callSystemModule = (operation: string, ...args: unknown[]) =>
  callModule("SystemModule", operation, ...args);

// Events

const eventHandlers = new Map<string, Set<EventHandler>>();

function addEventHandler(event: string, handler: EventHandler): Subscription {
  let handlers = eventHandlers.get(event);
  if (!handlers) {
    handlers = new Set();
    eventHandlers.set(event, handlers);
  }
  // Wrap the handler, because the same function can subscribe twice, and a `Set` would store it
  // only once.
  const wrapper: EventHandler = (payload) => handler(payload);
  handlers.add(wrapper);
  return { remove: () => handlers.delete(wrapper) };
}

function emitEvent(event: string, payload: unknown): void {
  for (const handler of [...(eventHandlers.get(event) ?? [])]) {
    try {
      handler(payload as never);
    } catch (error) {
      // Continue after an error in one listener, so that the other listeners receive the event.
      reportError(error);
    }
  }
}

function reportError(error: unknown): void {
  if (typeof globalThis.reportError === "function") globalThis.reportError(error);
  else console.error(error);
}

bridge?.setEventListener(emitEvent);

export class NativeEventEmitter {
  // React Native expects the module here. It is not needed, because event names are unique across
  // all modules.
  // biome-ignore lint/complexity/noUselessConstructor: React Native's class has this parameter
  constructor(_module?: unknown) {}

  addListener(event: string, handler: EventHandler): Subscription {
    return addEventHandler(event, handler);
  }

  removeAllListeners(event: string): void {
    eventHandlers.delete(event);
  }

  listenerCount(event: string): number {
    return eventHandlers.get(event)?.size ?? 0;
  }

  emit(event: string, payload?: unknown): void {
    emitEvent(event, payload);
  }
}

export const DeviceEventEmitter = new NativeEventEmitter();

// Native modules

function findModule(name: string): Record<string, unknown> | null {
  const constants = bridge?.moduleConstants[name];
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
  get: findModule,
  getEnforcing(name: string): Record<string, unknown> {
    const module = findModule(name);
    if (module) return module;
    if (bridge) throw new Error(`The simulated phone has no native module "${name}".`);
    // Tests of plain functions have no simulated phone. They can load native modules, but calls to
    // the modules fail.
    return new Proxy({ getConstants: () => ({}) } as Record<string, unknown>, {
      get: (target, operation) => target[operation as string] ?? callSystemModule,
    });
  },
};

export const NativeModules = new Proxy(
  {},
  { get: (_, name) => (typeof name === "string" ? (findModule(name) ?? undefined) : undefined) },
);

// Platform and screen

export const Platform = {
  OS: "android",
  Version: systemConstants.apiLevel,
  isTV: false,
  isTesting: false,
  constants: {
    Version: systemConstants.apiLevel,
    reactNativeVersion: { major: 0, minor: 86, patch: 3 },
  },
  select: (choices: Record<string, unknown>) =>
    "android" in choices ? choices.android : "native" in choices ? choices.native : choices.default,
};

const screen = { ...systemConstants.screen, fontScale: 1 };

export const Dimensions = {
  get: (_name: "window" | "screen") => screen,
  set: () => {},
  addEventListener: (_: string, handler: EventHandler) =>
    addEventHandler("didUpdateDimensions", handler),
};

export const useWindowDimensions = () => screen;

export const PixelRatio = {
  get: () => screen.scale,
  getFontScale: () => screen.fontScale,
  getPixelSizeForLayoutSize: (size: number) => Math.round(size * screen.scale),
  roundToNearestPixel: (size: number) => Math.round(size * screen.scale) / screen.scale,
  startDetecting: () => {},
};

// App state, color scheme and accessibility

let appState = systemConstants.appState;
addEventHandler("appStateDidChange", ({ state }: { state: typeof appState }) => {
  appState = state;
});

export const AppState = {
  isAvailable: true,
  get currentState() {
    return appState;
  },
  addEventListener: (event: string, handler: (state: string) => void) =>
    event === "change"
      ? addEventHandler("appStateDidChange", ({ state }: { state: string }) => handler(state))
      : { remove: () => {} },
};

let colorScheme = systemConstants.colorScheme;
addEventHandler("appearanceDidChange", (current: { colorScheme: typeof colorScheme }) => {
  colorScheme = current.colorScheme;
});

export const Appearance = {
  getColorScheme: () => colorScheme,
  setColorScheme(mode: NightMode) {
    if (mode !== "unspecified") colorScheme = mode;
    callSystemModule("setNightMode", mode);
  },
  addChangeListener: (handler: EventHandler) => addEventHandler("appearanceDidChange", handler),
};

const subscribeToAppearance = (onChange: () => void) => {
  const subscription = Appearance.addChangeListener(onChange);
  return () => subscription.remove();
};

export const useColorScheme = () =>
  useSyncExternalStore(subscribeToAppearance, Appearance.getColorScheme, Appearance.getColorScheme);

let { accessibility } = systemConstants;
addEventHandler("accessibilityDidChange", (current: AccessibilitySettings) => {
  accessibility = current;
});

const ACCESSIBILITY_EVENTS: Record<string, keyof AccessibilitySettings> = {
  screenReaderChanged: "screenReader",
  accessibilityServiceChanged: "screenReader",
  reduceMotionChanged: "removeAnimations",
};

/** Minimum time for which temporary controls should stay visible while TalkBack is on. */
const TALKBACK_TIMEOUT_MS = 10_000;

export const AccessibilityInfo = {
  isScreenReaderEnabled: async () => accessibility.screenReader,
  isAccessibilityServiceEnabled: async () => accessibility.screenReader,
  isReduceMotionEnabled: async () => accessibility.removeAnimations,
  addEventListener(event: string, handler: (isOn: boolean) => void): Subscription {
    const setting = ACCESSIBILITY_EVENTS[event];
    if (!setting) return { remove: () => {} };
    let previous = accessibility[setting];
    return addEventHandler("accessibilityDidChange", (current: AccessibilitySettings) => {
      if (current[setting] === previous) return;
      previous = current[setting];
      handler(previous);
    });
  },
  getRecommendedTimeoutMillis: async (timeout: number) =>
    accessibility.screenReader ? Math.max(timeout, TALKBACK_TIMEOUT_MS) : timeout,
  announceForAccessibility(text: string): void {
    if (accessibility.screenReader) void callSystemModule("announce", text);
  },
  /** Simulates TalkBack reading a view aloud when it gets the focus. */
  sendAccessibilityEvent(view: { textContent: string }, event: string): void {
    if (event === "focus") this.announceForAccessibility(view.textContent);
  },
};

// Links

export const Linking = {
  getInitialURL: () => callSystemModule("getInitialLink"),
  canOpenURL: (link: string) => callSystemModule("canOpenLink", link),
  openURL: (link: string) => callSystemModule("openLink", link),
  openSettings: () => callSystemModule("openSettings", "app"),
  sendIntent: (intent: string) =>
    intent === "android.settings.WIFI_SETTINGS"
      ? callSystemModule("openSettings", "network")
      : Promise.reject(new Error("No app on the simulated phone handles this intent.")),
  addEventListener: (event: string, handler: EventHandler) => addEventHandler(event, handler),
};

// Back button and keyboard

type BackHandlerFunction = () => boolean | null | undefined;
const backHandlers: BackHandlerFunction[] = [];

const modalCloseHandlers: (() => void)[] = [];

/**
 * Registers an open modal, and returns a function that unregisters it. While the modal is the
 * topmost one, the back button only calls `close`.
 */
export function addModalBackHandler(close: () => void): () => void {
  modalCloseHandlers.push(close);
  return () => void modalCloseHandlers.splice(modalCloseHandlers.indexOf(close), 1);
}

/**
 * Handles the back button. If a modal is open, asks the topmost one to close. Otherwise, calls the
 * listeners, newest first, until one returns true. Returns false if none does.
 */
export function handleBackPress(): boolean {
  const close = modalCloseHandlers.at(-1);
  close?.();
  if (close) return true;
  return [...backHandlers].reverse().some((handler) => handler() === true);
}

export const BackHandler = {
  exitApp: () => void callSystemModule("leaveApp"),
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
addEventHandler("keyboardDidShow", (event: { endCoordinates: KeyboardMetrics }) => {
  keyboardMetrics = event.endCoordinates;
});
addEventHandler("keyboardDidHide", () => {
  keyboardMetrics = undefined;
});

export const Keyboard = {
  addListener: (event: string, handler: EventHandler) => addEventHandler(event, handler),
  removeAllListeners: (event: string) => void eventHandlers.delete(event),
  dismiss: () => void callSystemModule("dismissKeyboard"),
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
    void callModule("AlertModule", "show", dialog).then((choice) =>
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
  check: (permission: string) => callSystemModule("checkPermission", permission),
  request: (permission: string) => callModule("PermissionPromptModule", "request", permission),
};

export const I18nManager = {
  isRTL: false,
  doLeftAndRightSwapInRTL: true,
  allowRTL: () => {},
  forceRTL: () => {},
  getConstants: () => ({ isRTL: false, doLeftAndRightSwapInRTL: true }),
};
