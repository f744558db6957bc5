import type { HapticPattern } from "../../src/foundation/native/HapticsModule";
import {
  type AppName,
  type Bridge,
  type Emit,
  type Front,
  type LogEntry,
  MAIN_APP_ID,
  type PhoneSettings,
  type SettingsChange,
} from "../contract";
import { forLog } from "../network";
import { type Clock, systemClock } from "./clock";
import { HostField, type TextTarget } from "./HostField";
import { MainApp } from "./MainApp";
import { Microphone } from "./Microphone";
import { ModuleHost } from "./ModuleHost";
import type { NightMode } from "./modules/SystemModule";
import { nativeModules } from "./nativeModules";
import { Permissions } from "./Permissions";
import { Prompts } from "./Prompts";
import { Settings } from "./Settings";
import { ShareSheet } from "./ShareSheet";
import { SoftKeyboard } from "./SoftKeyboard";

/** The modules that need the computer: files, storage, the bus between the apps … */
export interface ComputerModules {
  readonly constants: Record<string, Record<string, unknown>>;
  has(module: string): boolean;
  call(module: string, operation: string, args: unknown[]): Promise<unknown>;
  disconnect(): void;
}

export interface Computer {
  readonly deviceId: string;
  readonly architecture: string;
  readonly processorCount: number;
  connect(app: AppName, emit: Emit): ComputerModules;
}

export interface PhoneOptions {
  computer: Computer;
  settings?: SettingsChange;
  clock?: Clock;
}

/** The pages of the system's settings that apps can open. */
export type SettingsPage = "app" | "keyboards" | "network" | "notifications";

const LOG_SIZE = 5000;

/** Stands in for every web page while there is no network. */
const NO_NETWORK = `data:text/html,${encodeURIComponent(
  '<body style="display: grid; height: 90vh; place-items: center; color: gray; font: 16px system-ui">This phone has no network.',
)}`;

/**
 * The phone without its picture: both apps with their way to its native side,
 * and which app is in front.
 */
export class Phone {
  readonly computer: Computer;
  /** The computer's modules for the phone's own use. */
  readonly own: ComputerModules;
  readonly clock: Clock;
  readonly settings: Settings;
  readonly prompts = new Prompts(() => this.changed());
  readonly shareSheet = new ShareSheet(() => this.changed());
  readonly permissions: Permissions;
  /** The text field with the focus. */
  readonly field: HostField;
  readonly keyboard: SoftKeyboard;
  readonly main = new MainApp(this);
  readonly microphone: Microphone;

  #front: Front = "home";
  /** What the settings lie over. */
  #beforeSettings: Front = "home";
  /** What the main app lies over: the notes, when their keyboard has opened it. */
  #beforeMain: Front = "home";
  #settingsPage: SettingsPage = "app";
  #nightMode: NightMode = "unspecified";
  #recordings = 0;
  readonly #log: LogEntry[] = [];
  readonly #emitters = new Map<AppName, Emit>();
  readonly #disconnect = new Map<AppName, () => void>();
  readonly #viewers = new Set<() => void>();

  constructor(options: PhoneOptions) {
    this.computer = options.computer;
    this.own = options.computer.connect("main", () => {});
    this.clock = options.clock ?? systemClock;
    this.settings = new Settings(options.settings);
    this.permissions = new Permissions(this.settings, this.prompts);
    this.field = new HostField(
      this.settings,
      this.clock,
      (event, payload) => {
        // The plain keyboard works without the apps.
        if (this.keyboard.shown !== "plain") this.emit("keyboard", event, payload);
      },
      (run) => this.afterDelivery(run),
    );
    this.keyboard = new SoftKeyboard(this);
    this.microphone = new Microphone(this.settings, this.clock);
    this.settings.subscribe((now, before) => {
      if (now.darkMode !== before.darkMode && this.#nightMode === "unspecified") {
        this.#announceColorScheme();
      }
      if (now.accessibility !== before.accessibility) {
        this.#emitToAll("accessibilityDidChange", now.accessibility);
      }
      this.changed();
    });
    this.subscribe(() => this.main.updateAppState());
  }

  // What only a phone with a picture can do: its page puts that here.

  /** Takes the focus from the element as well. */
  onBlur: (target: TextTarget) => void = () => {};
  copyText: (text: string) => Promise<void> = async () => {};
  onLevels: (levels: number[]) => void = () => {};
  openWebPage: (address: string) => void = () => {};
  vibrate: (pattern: HapticPattern) => void = () => {};

  /** Runs it when the keyboard has heard all that it was told before; one in a frame hears later. */
  afterDelivery = (run: () => void): void => this.clock.later(run);

  subscribe(viewer: () => void): () => void {
    this.#viewers.add(viewer);
    return () => this.#viewers.delete(viewer);
  }

  /** Tells whoever draws the phone that something to be seen has changed. */
  changed(): void {
    for (const viewer of [...this.#viewers]) viewer();
  }

  // The colour scheme

  get colorScheme(): "light" | "dark" {
    if (this.#nightMode !== "unspecified") return this.#nightMode;
    return this.settings.now.darkMode ? "dark" : "light";
  }

  /** An app may ask for a scheme of its own. That hides the phone's from both: they are one process. */
  setNightMode(mode: NightMode): void {
    const before = this.colorScheme;
    this.#nightMode = mode;
    if (this.colorScheme !== before) this.#announceColorScheme();
  }

  #announceColorScheme(): void {
    this.#emitToAll("appearanceDidChange", { colorScheme: this.colorScheme });
  }

  // The apps' runtimes

  /** An app's runtime begins. Another one of the same app has ended. */
  connect(app: AppName): Bridge {
    // It leaves nothing open: no microphone, no sockets.
    this.#disconnect.get(app)?.();
    if (app === "keyboard") {
      this.keyboard.stop();
    } else {
      this.main.begin();
      if (this.field.target?.appId === MAIN_APP_ID) this.blurField();
    }

    let listener: (event: string, payload: unknown) => void = () => {};
    const emit: Emit = (event, payload) => {
      if (event !== "network") this.#record(app, "event", event, payload);
      this.clock.later(() => listener(event, payload));
    };
    this.#emitters.set(app, emit);

    const computer = this.computer.connect(app, emit);
    const own = new ModuleHost(nativeModules(this, app, computer), emit);
    const tell = ({ online, diskSize }: PhoneSettings, before?: PhoneSettings) => {
      if (online !== before?.online) void computer.call("NetworkModule", "setOnline", [online]);
      if (diskSize !== before?.diskSize) void computer.call("DiskModule", "setSize", [diskSize]);
    };
    tell(this.settings.now);
    const unsubscribe = this.settings.subscribe(tell);
    this.#disconnect.set(app, () => {
      unsubscribe();
      own.disconnect();
      computer.disconnect();
    });
    return {
      modules: { ...computer.constants, ...own.constants },
      call: (module, operation, args) => {
        const detail = module === "NetworkModule" ? forLog(args) : args;
        this.#record(app, "call", `${module}.${operation}`, detail);
        const host = own.has(module) ? own : computer;
        return new Promise((resolve, reject) => {
          host.call(module, operation, args).then(
            (value) => this.clock.later(() => resolve(value)),
            (error) => this.clock.later(() => reject(error)),
          );
        });
      },
      listen(next) {
        listener = next;
      },
    };
  }

  emit(app: AppName, event: string, payload: unknown): void {
    this.#emitters.get(app)?.(event, payload);
  }

  #emitToAll(event: string, payload: unknown): void {
    for (const app of this.#emitters.keys()) this.emit(app, event, payload);
  }

  log(since = 0): LogEntry[] {
    return this.#log.filter((entry) => entry.time >= since);
  }

  #record(app: AppName, kind: LogEntry["kind"], name: string, detail: unknown): void {
    this.#log.push({ time: this.clock.now(), app, kind, name, detail });
    if (this.#log.length > LOG_SIZE * 1.2) this.#log.splice(0, this.#log.length - LOG_SIZE);
  }

  // The app in front

  get front(): Front {
    return this.#front;
  }

  /** With the link that brings the app to the front, if one does. */
  show(front: Front, link: string | null = null): void {
    const isChange = front !== this.#front;
    if (isChange) this.blurField();
    this.#front = front;
    // What an app has laid over another one is about that one.
    this.main.closeOverlay();
    if (!isChange) return;
    if (front === "main") this.main.open(link);
    this.changed();
  }

  home(): void {
    this.#beforeMain = "home";
    this.show("home");
  }

  /** The main app lets the back control take it away. */
  leaveMain(): void {
    this.show(this.#beforeMain);
  }

  get settingsPage(): SettingsPage {
    return this.#settingsPage;
  }

  /** The system's own settings, as an app in front. */
  openSettings(page: SettingsPage): void {
    if (this.#front !== "settings") this.#beforeSettings = this.#front;
    this.#settingsPage = page;
    this.show("settings");
    this.changed();
  }

  /** The back control: the keyboard first, then the app in front. */
  back(): void {
    if (this.prompts.open) this.prompts.answer(null);
    else if (this.shareSheet.file) this.shareSheet.close();
    else if (this.main.hasOverlay) this.main.closeOverlay();
    else if (this.field.target) this.blurField();
    else if (this.#front === "main" && this.main.webPage) this.main.closeWebPage();
    else if (this.#front === "main") this.emit("main", "hardwareBackPress", {});
    else if (this.#front === "settings") this.show(this.#beforeSettings);
    else this.home();
  }

  // Links

  canOpen(link: string): boolean {
    return /^(talvoran|https?):/.test(link);
  }

  open(link: string): void {
    if (!this.canOpen(link)) throw new Error("Nothing on this phone opens that link.");
    if (!link.startsWith("talvoran:")) {
      this.openWebPage(link);
      return;
    }
    if (this.#front === "notes") this.#beforeMain = "notes";
    this.main.followLink(link);
    this.show("main", link);
  }

  /** The product's website is the phone's own server, whatever port that has found free. */
  async webAddress(address: string): Promise<string> {
    if (!this.settings.now.online) return NO_NETWORK;
    const key = "TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST";
    const stored = await this.own.call("StorageModule", "get", ["shared", [key]]);
    const server = (stored as { [key]: string | null })[key];
    const website = BUILD_VALUES.WWW_PROJECT_HOST;
    const isOurs = website && new URL(address).origin === new URL(website).origin;
    return isOurs && server ? address.replace(website, server) : address;
  }

  // The text field with the focus, and the keyboard that comes up for it

  focusField(target: TextTarget): void {
    const before = this.field.target;
    if (before === target) return;
    if (before && before.appId !== target.appId) this.keyboard.hide();
    this.field.attach(target);
    this.keyboard.show();
    this.changed();
  }

  /** With a target: only while that one has the focus. */
  blurField(target?: TextTarget): void {
    const focused = this.field.target;
    if (!focused || (target && target !== focused)) return;
    this.keyboard.hide();
    this.field.detach();
    this.onBlur(focused);
    this.changed();
  }

  // Recordings of both apps

  get isRecording(): boolean {
    return this.#recordings > 0;
  }

  countRecording(change: 1 | -1): void {
    this.#recordings += change;
    this.changed();
  }
}
