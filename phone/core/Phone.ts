import type { HapticPattern } from "../../src/foundation/native/HapticsModule";
import {
  type AppName,
  type Bridge,
  type Emit,
  type Front,
  KEYBOARD_HEIGHT,
  KEYBOARD_ID,
  type LogEntry,
  type PermissionState,
  type SettingsChange,
} from "../contract";
import { forLog } from "../network";
import { type Clock, systemClock } from "./clock";
import { HostField, type TextTarget } from "./HostField";
import { Microphone } from "./Microphone";
import { type ModuleFactory, ModuleHost } from "./ModuleHost";
import { AppHelperModule } from "./modules/AppHelperModule";
import { DeviceInfoModule } from "./modules/DeviceInfoModule";
import { ErrorReportingModule } from "./modules/ErrorReportingModule";
import { HapticsModule } from "./modules/HapticsModule";
import { InAppBrowserModule } from "./modules/InAppBrowserModule";
import { KeyboardServiceModule } from "./modules/KeyboardServiceModule";
import { KeyboardStatusModule } from "./modules/KeyboardStatusModule";
import { LocaleModule } from "./modules/LocaleModule";
import { NotificationPermissionModule } from "./modules/NotificationPermissionModule";
import { PermissionPromptModule } from "./modules/PermissionPromptModule";
import { QVAudioRecorderModule } from "./modules/QVAudioRecorderModule";
import { ReachabilityModule } from "./modules/ReachabilityModule";
import { SystemModule } from "./modules/SystemModule";
import { Prompts } from "./Prompts";
import { Settings } from "./Settings";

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

/**
 * The phone without its picture: which app is in front, which field has the
 * focus, whether the keyboard shows, and the native modules of both apps.
 */
export class Phone {
  readonly settings: Settings;
  readonly clock: Clock;
  readonly field: HostField;
  readonly microphone: Microphone;
  readonly computer: Computer;
  /** The computer's modules for the phone's own use. */
  readonly own: ComputerModules;
  readonly prompts = new Prompts(() => this.#changed());
  /** Permissions that were refused once: the second time is for good. */
  readonly refusedOnce = new Set<string>();
  initialLink: string | null = null;
  /** What the main app has registered to be drawn. */
  mainComponents: string[] = [];

  #front: Front = "home";
  #keyboardShown = false;
  #keyboardMounted = false;
  #recordings = 0;
  #overlay: string | null = null;
  readonly #log: LogEntry[] = [];
  readonly #emitters = new Map<AppName, Emit>();
  readonly #disconnect = new Map<AppName, () => void>();
  readonly #viewers = new Set<() => void>();

  constructor(options: PhoneOptions) {
    this.computer = options.computer;
    this.own = options.computer.connect("main", () => {});
    this.clock = options.clock ?? systemClock;
    this.settings = new Settings(options.settings);
    this.field = new HostField(this.settings, this.clock, (event, payload) =>
      this.emit("keyboard", event, payload),
    );
    this.microphone = new Microphone(this.settings, this.clock);
    this.settings.subscribe((now, before) => {
      if (now.darkMode !== before.darkMode) {
        const payload = { colorScheme: now.darkMode ? "dark" : "light" };
        for (const app of this.#emitters.keys()) this.emit(app, "appearanceDidChange", payload);
      }
      const usable = now.keyboardEnabled && now.keyboardActive;
      if (usable !== (before.keyboardEnabled && before.keyboardActive) && this.field.target) {
        if (usable) this.#showKeyboard();
        else this.#hideKeyboard();
      }
      this.#changed();
    });
  }

  get deviceId(): string {
    return this.computer.deviceId;
  }

  get front(): Front {
    return this.#front;
  }

  get keyboardShown(): boolean {
    return this.#keyboardShown;
  }

  get isRecording(): boolean {
    return this.#recordings > 0;
  }

  /** An app begins or ends a recording. */
  countRecording(change: 1 | -1): void {
    this.#recordings += change;
    this.#changed();
  }

  /** The page shows how loud an app's recording is. */
  onLevels: (levels: number[]) => void = () => {};

  /** Tells whoever draws the phone that something to be seen has changed. */
  subscribe(viewer: () => void): () => void {
    this.#viewers.add(viewer);
    return () => this.#viewers.delete(viewer);
  }

  // The apps' runtimes

  connect(app: AppName): Bridge {
    // An app that starts again leaves nothing open: no microphone, no sockets.
    this.#disconnect.get(app)?.();
    let listener: (event: string, payload: unknown) => void = () => {};
    const emit: Emit = (event, payload) => {
      if (event !== "network") this.#record(app, "event", event, payload);
      this.clock.later(() => listener(event, payload));
    };
    this.#emitters.set(app, emit);
    if (app === "keyboard") this.#keyboardMounted = false;

    const computer = this.computer.connect(app, emit);
    const own = new ModuleHost(this.#modules(app, computer), emit);
    const tellOnline = () =>
      void computer.call("NetworkModule", "setOnline", [this.settings.now.online]);
    tellOnline();
    const unsubscribe = this.settings.subscribe(
      (now, before) => now.online !== before.online && tellOnline(),
    );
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

  log(since = 0): LogEntry[] {
    return this.#log.filter((entry) => entry.time >= since);
  }

  #modules(app: AppName, computer: ComputerModules): Record<string, ModuleFactory> {
    const modules: Record<string, ModuleFactory> = {
      SystemModule: () => new SystemModule(this, app),
      AppHelperModule: () => new AppHelperModule(this),
      DeviceInfoModule: () => new DeviceInfoModule(this),
      ErrorReportingModule: () => new ErrorReportingModule(),
      HapticsModule: () => new HapticsModule(this),
      KeyboardStatusModule: () => new KeyboardStatusModule(this),
      LocaleModule: () => new LocaleModule(this),
      PermissionPromptModule: () => new PermissionPromptModule(this),
      QVAudioRecorderModule: (emit) => new QVAudioRecorderModule(this, computer, emit),
      ReachabilityModule: (emit) => new ReachabilityModule(this.settings, emit),
    };
    if (app === "keyboard") {
      modules.KeyboardServiceModule = () => new KeyboardServiceModule(this);
    } else {
      modules.InAppBrowserModule = () => new InAppBrowserModule(this);
      modules.NotificationPermissionModule = () => new NotificationPermissionModule(this);
    }
    return modules;
  }

  #record(app: AppName, kind: LogEntry["kind"], name: string, detail: unknown): void {
    this.#log.push({ time: this.clock.now(), app, kind, name, detail });
    if (this.#log.length > LOG_SIZE * 1.2) this.#log.splice(0, this.#log.length - LOG_SIZE);
  }

  // What a person does

  show(front: Front): void {
    if (front === this.#front) return;
    this.blurField();
    const before = this.#front;
    this.#front = front;
    if (before === "main") this.emit("main", "appStateDidChange", { state: "background" });
    if (front === "main") this.emit("main", "appStateDidChange", { state: "active" });
    this.#changed();
  }

  home(): void {
    this.show("home");
  }

  /** The back control: the keyboard first, then the app in front. */
  back(): void {
    if (this.prompts.open) this.prompts.answer(null);
    else if (this.field.target) this.blurField();
    else if (this.#front === "main") this.emit("main", "hardwareBackPress", {});
    else this.home();
  }

  /** Draws the main app; on this phone it runs from the start. */
  mountMain(): void {
    this.emit("main", "mountRoot", { component: "talvoran", props: {} });
  }

  /** A transparent window of the main app; false when it has no such component. */
  openOverlay(component: string, props: Record<string, unknown>): boolean {
    if (!this.mainComponents.includes(component)) return false;
    this.closeOverlay();
    this.#overlay = component;
    this.emit("main", "mountRoot", { component, props });
    return true;
  }

  closeOverlay(): void {
    if (this.#overlay) this.emit("main", "unmountRoot", { component: this.#overlay });
    this.#overlay = null;
  }

  appState(app: AppName): "active" | "background" {
    const active = app === "main" ? this.#front === "main" : this.#keyboardShown;
    return active ? "active" : "background";
  }

  permission(name: string): PermissionState {
    const { permissions } = this.settings.now;
    if (name === "android.permission.RECORD_AUDIO") return permissions.microphone;
    if (name === "android.permission.POST_NOTIFICATIONS") return permissions.notifications;
    return "denied";
  }

  // Links

  canOpen(link: string): boolean {
    return /^(talvoran|https?):/.test(link);
  }

  open(link: string): void {
    if (!this.canOpen(link)) throw new Error("Nothing on this phone opens that link.");
    if (link.startsWith("talvoran:")) {
      this.emit("main", "url", { url: link });
      this.show("main");
    } else {
      this.openWebPage(link);
    }
  }

  /** The page puts its browser here; a phone without a picture has none. */
  openWebPage: (address: string) => void = () => {};

  /** The page puts its settings screens here. */
  openSettings: (page: SettingsPage) => void = () => {};

  /** The page shakes; a phone without a picture keeps still. */
  vibrate: (pattern: HapticPattern) => void = () => {};

  /** The page shows a file that an app shares. */
  shareFile: (file: { title: string; path: string }) => void = () => {};

  // The field with the focus, and the keyboard

  focusField(target: TextTarget): void {
    const before = this.field.target;
    if (before === target) return;
    if (before && before.appId !== target.appId) this.#hideKeyboard();
    this.field.attach(target);
    const { keyboardEnabled, keyboardActive } = this.settings.now;
    if (keyboardEnabled && keyboardActive) this.#showKeyboard();
  }

  /** With a target: only while that one has the focus. */
  blurField(target?: TextTarget): void {
    const focused = this.field.target;
    if (!focused || (target && target !== focused)) return;
    this.#hideKeyboard();
    this.field.detach();
    this.onBlur(focused);
  }

  /** Lets the page take the focus from the element as well. */
  onBlur: (target: TextTarget) => void = () => {};

  #showKeyboard(): void {
    const target = this.field.target;
    if (!target) return;
    if (!this.#keyboardMounted) {
      this.#keyboardMounted = true;
      this.emit("keyboard", "mountRoot", {
        component: "keyboard",
        props: {
          isDarkMode: this.settings.now.darkMode,
          keyboardId: KEYBOARD_ID,
          hostAppBundleId: target.appId,
          returnType: target.returnType,
        },
      });
    }
    const appeared = !this.#keyboardShown;
    this.#keyboardShown = true;
    if (appeared) this.emit("keyboard", "appStateDidChange", { state: "active" });
    this.#tellVisibility("onKeyboardWillShow");
    this.#tellVisibility("onKeyboardDidShow");
    if (appeared) {
      const { height } = this.settings.now.screen;
      const endCoordinates = {
        screenX: 0,
        screenY: height - KEYBOARD_HEIGHT,
        width: this.settings.now.screen.width,
        height: KEYBOARD_HEIGHT,
      };
      this.emit("main", "keyboardDidShow", { endCoordinates, duration: 0 });
    }
    this.#changed();
  }

  #hideKeyboard(): void {
    if (!this.#keyboardShown) return;
    this.onKeyboardHide();
    this.#tellVisibility("onKeyboardWillHide");
    this.#tellVisibility("onKeyboardDidHide");
    this.#keyboardShown = false;
    this.emit("keyboard", "appStateDidChange", { state: "background" });
    this.emit("main", "keyboardDidHide", { duration: 0 });
    this.#changed();
  }

  /** The page cancels the fingers that are still down on the keyboard. */
  onKeyboardHide: () => void = () => {};

  #tellVisibility(event: string): void {
    this.emit("keyboard", event, {
      keyboardId: KEYBOARD_ID,
      hostAppBundleId: this.field.target?.appId ?? "",
      returnType: this.field.target?.returnType ?? 0,
    });
  }

  #changed(): void {
    for (const viewer of [...this.#viewers]) viewer();
  }
}
