import type { HapticPattern } from "../../src/foundation/native/HapticsModule";
import {
  type AppName,
  type Emit,
  type ForegroundApp,
  type LogEntry,
  MAIN_APP_ID,
  type NativeBridge,
  type PhoneSettings,
  type SettingsChange,
} from "../contract";
import { redactNetworkCall } from "../network";
import { type Clock, systemClock } from "./clock";
import { createModuleFactories } from "./createModuleFactories";
import { HostField, type TextField } from "./HostField";
import { MainApp } from "./MainApp";
import { Microphone } from "./Microphone";
import { ModuleRegistry } from "./ModuleRegistry";
import type { NightMode } from "./modules/SystemModule";
import { Permissions } from "./Permissions";
import { PromptQueue } from "./PromptQueue";
import { SettingsStore } from "./SettingsStore";
import { ShareSheet } from "./ShareSheet";
import { SoftKeyboard } from "./SoftKeyboard";

/**
 * An app's native modules that run in the Node process, such as files, storage and the event bus
 * between the apps.
 */
export interface BackendModules {
  readonly moduleConstants: Record<string, Record<string, unknown>>;
  hasModule(module: string): boolean;
  call(module: string, operation: string, args: unknown[]): Promise<unknown>;
  disconnect(): void;
}

export interface NodeBackend {
  readonly deviceId: string;
  readonly architecture: string;
  readonly processorCount: number;
  connect(app: AppName, emit: Emit): BackendModules;
}

export interface PhoneOptions {
  backend: NodeBackend;
  settings?: SettingsChange;
  clock?: Clock;
}

/** Pages of the system settings that apps can open. */
export type SettingsPage = "app" | "keyboards" | "network" | "notifications";

const MAX_LOG_ENTRIES = 5000;

/** Shown instead of web pages in the apps while the simulated phone is offline. */
const OFFLINE_PAGE_URL = `data:text/html,${encodeURIComponent(
  '<body style="display: grid; height: 90vh; place-items: center; color: gray; font: 16px system-ui">This phone has no network.',
)}`;

/**
 * The simulated phone without its user interface. It connects both apps to their native modules,
 * and keeps track of the app in the foreground.
 */
export class Phone {
  readonly backend: NodeBackend;
  /** Native modules in the Node process, for the simulator's own use. */
  readonly backendModules: BackendModules;
  readonly clock: Clock;
  readonly settings: SettingsStore;
  readonly prompts = new PromptQueue(() => this.notifyListeners());
  readonly shareSheet = new ShareSheet(() => this.notifyListeners());
  readonly permissions: Permissions;
  /** The focused text field, as the keyboard sees it. */
  readonly hostField: HostField;
  readonly keyboard: SoftKeyboard;
  readonly main = new MainApp(this);
  readonly microphone: Microphone;

  #foregroundApp: ForegroundApp = "home";
  /** The app to return to from the system settings. */
  #appBelowSettings: ForegroundApp = "home";
  /**
   * The app to return to from the main app: Notes if a link there opened the main app, otherwise
   * the home screen.
   */
  #appBelowMain: ForegroundApp = "home";
  #settingsPage: SettingsPage = "app";
  #nightMode: NightMode = "unspecified";
  #recordingCount = 0;
  readonly #log: LogEntry[] = [];
  readonly #emitters = new Map<AppName, Emit>();
  readonly #disconnectCallbacks = new Map<AppName, () => void>();
  readonly #listeners = new Set<() => void>();

  constructor(options: PhoneOptions) {
    this.backend = options.backend;
    this.backendModules = options.backend.connect("main", () => {});
    this.clock = options.clock ?? systemClock;
    this.settings = new SettingsStore(options.settings);
    this.permissions = new Permissions(this.settings, this.prompts);
    this.hostField = new HostField(
      this.settings,
      this.clock,
      (event, payload) => {
        // Android sends text field events only to the active keyboard, so skip them while the plain
        // keyboard is open.
        if (this.keyboard.visibleKeyboard !== "plain") this.emit("keyboard", event, payload);
      },
      (callback) => this.afterDelivery(callback),
    );
    this.keyboard = new SoftKeyboard(this);
    this.microphone = new Microphone(this.settings, this.clock);
    this.settings.subscribe((current, previous) => {
      if (current.darkMode !== previous.darkMode && this.#nightMode === "unspecified") {
        this.#emitColorScheme();
      }
      if (current.accessibility !== previous.accessibility) {
        this.#emitToAllApps("accessibilityDidChange", current.accessibility);
      }
      this.notifyListeners();
    });
    this.subscribe(() => this.main.updateAppState());
  }

  // Callbacks that need a browser. The page replaces these default implementations.

  /**
   * Called when `blurField` removes the focus from a text field, so that the page can blur its DOM
   * element.
   */
  onBlur: (textField: TextField) => void = () => {};
  copyText: (text: string) => Promise<void> = async () => {};
  onAudioLevels: (levels: number[]) => void = () => {};
  openInBrowser: (url: string) => void = () => {};
  vibrate: (pattern: HapticPattern) => void = () => {};

  /**
   * Calls `callback` after the keyboard has received all events sent so far. The page replaces this
   * function, because events take longer to reach an iframe.
   */
  afterDelivery = (callback: () => void): void => this.clock.defer(callback);

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Calls all listeners, so that the page re-renders. */
  notifyListeners(): void {
    for (const listener of [...this.#listeners]) listener();
  }

  // Color scheme

  get colorScheme(): "light" | "dark" {
    if (this.#nightMode !== "unspecified") return this.#nightMode;
    return this.settings.current.darkMode ? "dark" : "light";
  }

  /**
   * Sets the color scheme that an app requests. It overrides the system's color scheme in both
   * apps, because they share one Android process.
   */
  setNightMode(mode: NightMode): void {
    const previousScheme = this.colorScheme;
    this.#nightMode = mode;
    if (this.colorScheme !== previousScheme) this.#emitColorScheme();
  }

  #emitColorScheme(): void {
    this.#emitToAllApps("appearanceDidChange", { colorScheme: this.colorScheme });
  }

  // The apps' runtimes

  /** Called when an app's JavaScript runtime starts. Ends the app's previous runtime. */
  connect(app: AppName): NativeBridge {
    // Close the microphone and the sockets of the previous runtime.
    this.#disconnectCallbacks.get(app)?.();
    if (app === "keyboard") {
      this.keyboard.onScriptStart();
    } else {
      this.main.onScriptStart();
      if (this.hostField.textField?.appId === MAIN_APP_ID) this.blurField();
    }

    let listener: (event: string, payload: unknown) => void = () => {};
    const emit: Emit = (event, payload) => {
      if (event !== "network") this.#addLogEntry(app, "event", event, payload);
      this.clock.defer(() => listener(event, payload));
    };
    this.#emitters.set(app, emit);

    const backendModules = this.backend.connect(app, emit);
    const coreModules = new ModuleRegistry(createModuleFactories(this, app, backendModules), emit);
    const applyBackendSettings = (
      { online, diskSize }: PhoneSettings,
      previous?: PhoneSettings,
    ) => {
      if (online !== previous?.online)
        void backendModules.call("NetworkModule", "setOnline", [online]);
      if (diskSize !== previous?.diskSize)
        void backendModules.call("DiskModule", "setSize", [diskSize]);
    };
    applyBackendSettings(this.settings.current);
    const unsubscribe = this.settings.subscribe(applyBackendSettings);
    let isConnected = true;
    this.#disconnectCallbacks.set(app, () => {
      isConnected = false;
      unsubscribe();
      coreModules.disconnect();
      backendModules.disconnect();
    });
    return {
      moduleConstants: { ...backendModules.moduleConstants, ...coreModules.moduleConstants },
      call: (module, operation, args) => {
        const detail = module === "NetworkModule" ? redactNetworkCall(args) : args;
        this.#addLogEntry(app, "call", `${module}.${operation}`, detail);
        const modules = coreModules.hasModule(module) ? coreModules : backendModules;
        return new Promise((resolve, reject) => {
          // A runtime that has ended gets no results. Its pending calls may fail, because the
          // database is already closed.
          modules.call(module, operation, args).then(
            (value) => this.clock.defer(() => isConnected && resolve(value)),
            (error) => this.clock.defer(() => isConnected && reject(error)),
          );
        });
      },
      setEventListener(newListener) {
        listener = newListener;
      },
    };
  }

  emit(app: AppName, event: string, payload: unknown): void {
    this.#emitters.get(app)?.(event, payload);
  }

  #emitToAllApps(event: string, payload: unknown): void {
    for (const app of this.#emitters.keys()) this.emit(app, event, payload);
  }

  getLogEntries(since = 0): LogEntry[] {
    return this.#log.filter((entry) => entry.time >= since);
  }

  #addLogEntry(app: AppName, kind: LogEntry["kind"], name: string, detail: unknown): void {
    this.#log.push({ time: this.clock.now(), app, kind, name, detail });
    if (this.#log.length > MAX_LOG_ENTRIES * 1.2)
      this.#log.splice(0, this.#log.length - MAX_LOG_ENTRIES);
  }

  // The foreground app

  get foregroundApp(): ForegroundApp {
    return this.#foregroundApp;
  }

  /** Brings an app to the foreground. `link` is the link that opens the app, if any. */
  showApp(app: ForegroundApp, link: string | null = null): void {
    const hasChanged = app !== this.#foregroundApp;
    if (hasChanged) this.blurField();
    this.#foregroundApp = app;
    // An overlay belongs to the app that it covers, so close it when another app opens.
    this.main.closeOverlay();
    if (!hasChanged) return;
    if (app === "main") this.main.open(link);
    this.notifyListeners();
  }

  goHome(): void {
    this.#appBelowMain = "home";
    this.showApp("home");
  }

  /**
   * Returns to the app from which the main app was opened. Called when the main app exits, or when
   * it does not handle the back button.
   */
  leaveMainApp(): void {
    this.showApp(this.#appBelowMain);
  }

  get settingsPage(): SettingsPage {
    return this.#settingsPage;
  }

  /** Opens the system settings, which Android shows as a separate app. */
  openSettings(page: SettingsPage): void {
    if (this.#foregroundApp !== "settings") this.#appBelowSettings = this.#foregroundApp;
    this.#settingsPage = page;
    this.showApp("settings");
    this.notifyListeners();
  }

  /**
   * Handles the back button: closes the topmost prompt, sheet, overlay, keyboard or web page. If
   * none is open, the main app handles the button itself, and any other app closes.
   */
  goBack(): void {
    if (this.prompts.current) this.prompts.resolveCurrentPrompt(null);
    else if (this.shareSheet.file) this.shareSheet.close();
    else if (this.main.hasOverlay) this.main.closeOverlay();
    else if (this.hostField.textField) this.blurField();
    else if (this.#foregroundApp === "main" && this.main.webPage) this.main.closeWebPage();
    else if (this.#foregroundApp === "main") this.emit("main", "hardwareBackPress", {});
    else if (this.#foregroundApp === "settings") this.showApp(this.#appBelowSettings);
    else this.goHome();
  }

  // Links

  canOpenLink(link: string): boolean {
    return /^(talvoran|https?):/.test(link);
  }

  openLink(link: string): void {
    if (!this.canOpenLink(link))
      throw new Error("No app on the simulated phone can open this link.");
    if (!link.startsWith("talvoran:")) {
      this.openInBrowser(link);
      return;
    }
    if (this.#foregroundApp === "notes") this.#appBelowMain = "notes";
    this.main.handleLink(link);
    this.showApp("main", link);
  }

  /**
   * Returns the URL from which to load a web page. The development server serves the pages of the
   * product website.
   */
  async resolveWebUrl(url: string): Promise<string> {
    if (!this.settings.current.online) return OFFLINE_PAGE_URL;
    const storageKey = "TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST";
    const storedValues = await this.backendModules.call("StorageModule", "get", [
      "shared",
      [storageKey],
    ]);
    const serverUrl = (storedValues as { [storageKey]: string | null })[storageKey];
    const websiteUrl = BUILD_VALUES.WWW_PROJECT_HOST;
    const isProductWebsite = websiteUrl && new URL(url).origin === new URL(websiteUrl).origin;
    return isProductWebsite && serverUrl ? url.replace(websiteUrl, serverUrl) : url;
  }

  // The focused text field and its keyboard

  focusField(textField: TextField): void {
    const previousField = this.hostField.textField;
    if (previousField === textField) return;
    if (previousField && previousField.appId !== textField.appId) this.keyboard.hide();
    this.hostField.attachTextField(textField);
    this.keyboard.show();
    this.notifyListeners();
  }

  /**
   * Blurs the focused text field and closes the keyboard. If `textField` is given, does nothing
   * unless that field has the focus.
   */
  blurField(textField?: TextField): void {
    const focusedField = this.hostField.textField;
    if (!focusedField || (textField && textField !== focusedField)) return;
    this.keyboard.hide();
    this.hostField.detachTextField();
    this.onBlur(focusedField);
    this.notifyListeners();
  }

  // Recordings of both apps

  get isRecording(): boolean {
    return this.#recordingCount > 0;
  }

  adjustActiveRecordingCount(change: 1 | -1): void {
    this.#recordingCount += change;
    this.notifyListeners();
  }
}
