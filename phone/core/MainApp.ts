import type { AppLaunchInfo } from "../../src/foundation/native/AppLaunchModule";
import type { InAppBrowserOptions } from "../../src/foundation/native/InAppBrowserModule";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/** The app's own window, under the name that it registers it with. */
const WINDOW = "talvoran";

/** Its size, and how far it is from the screen's corner, in layout points. */
export interface SmallWindow {
  width: number;
  height: number;
  right: number;
  bottom: number;
}

const SMALL_WIDTH = 150;
/** Above the names of the apps on the home screen. */
const SMALL_PLACE = { right: 16, bottom: 116 };

/**
 * The windows of the main app: its own, a web page over that, and a transparent
 * one over whatever else shows.
 */
export class MainApp {
  /** What the app can draw. */
  #components: string[] = [];
  #isOpen = true;
  #initialLink: string | null = null;
  #launch: AppLaunchInfo | null = null;
  /** Somebody has seen this run of the script. */
  #isSeen = false;
  /** That launch has still to start it. */
  #isStarting = false;
  #small: SmallWindow | null = null;
  #overlay: string | null = null;
  #webPage: InAppBrowserOptions | null = null;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {}

  /**
   * "active" between `onResume` and `onPause` of the app's activity. Another activity over it
   * pauses the app: a web page, the share sheet, a question for a permission. A dialog does not,
   * as the list of keyboards is one.
   */
  get appState(): AppState {
    const { front, shareSheet, prompts } = this.phone;
    const activity = this.#webPage || this.#overlay || shareSheet.file || prompts.open?.isActivity;
    return front === "main" && !activity ? "active" : "background";
  }

  /** Tells the app when its state has changed. */
  updateAppState(): void {
    const state = this.appState;
    if (state === this.#appState) return;
    this.#appState = state;
    this.phone.emit("main", "appStateDidChange", { state });
  }

  /** The link that opened the window, for as long as that is open. */
  get initialLink(): string | null {
    return this.#initialLink;
  }

  /** Its script begins. One that has run before has left its window: who comes back to that needs no link. */
  begin(): void {
    this.#overlay = null;
    if (this.#launch && !this.#isStarting) {
      this.#launch = this.#launchBy(null);
      this.#isSeen = false;
    }
    this.#isStarting = false;
  }

  /** Its script has run, and has registered these components. */
  start(components: string[]): void {
    this.#components = components;
    if (this.#isOpen) this.#mount(WINDOW);
  }

  /** How it came to the front for the first time since it was opened. */
  get launch(): AppLaunchInfo | null {
    return this.#launch;
  }

  open(link: string | null): void {
    if (!this.#isOpen) this.#mount(WINDOW);
    this.#isOpen = true;
    this.#setSmall(null);
    if (this.#isSeen) return;
    this.#isSeen = true;
    this.#isStarting = this.#components.length === 0;
    this.#launch = this.#launchBy(link);
    // Once its page is drawn, and listens.
    this.phone.clock.after(500, () => this.phone.emit("main", "launchStatusConfirmed", {}));
  }

  #launchBy(link: string | null): AppLaunchInfo {
    return {
      launchType: "cold",
      launchReason: link ? "link" : "icon",
      launchURL: link,
      launchTimestamp: this.phone.clock.now(),
    };
  }

  /** The script goes on: opened again, the app is drawn anew. */
  close(): void {
    if (this.phone.front === "main") this.phone.home();
    this.closeOverlay();
    this.closeWebPage();
    this.#setSmall(null);
    this.#unmount(WINDOW);
    this.#isOpen = false;
    this.#initialLink = null;
    this.#launch = null;
    this.#isSeen = false;
  }

  followLink(link: string): void {
    if (this.#isOpen) this.phone.emit("main", "url", { url: link });
    else this.#initialLink = link;
  }

  /** False when the app has no such component. */
  openOverlay(component: string, props: Record<string, unknown>): boolean {
    this.closeOverlay();
    if (!this.#mount(component, props)) return false;
    this.#overlay = component;
    this.phone.changed();
    return true;
  }

  closeOverlay(): void {
    if (!this.#overlay) return;
    this.#unmount(this.#overlay);
    this.#overlay = null;
    this.phone.changed();
  }

  get hasOverlay(): boolean {
    return this.#overlay !== null;
  }

  /** Shown in a corner over another app, until a person comes back to this one. */
  get small(): SmallWindow | null {
    return this.#small;
  }

  makeSmall(ratio: number): void {
    // Android takes only the activity on top of the app's task.
    const isCovered = this.phone.front === "main" && this.appState === "background";
    if (isCovered) throw new Error("Another window lies over the app.");
    if (this.phone.front === "main") this.phone.home();
    const height = Math.round(SMALL_WIDTH / ratio);
    this.#setSmall({ width: SMALL_WIDTH, height, ...SMALL_PLACE });
  }

  #setSmall(small: SmallWindow | null): void {
    if (small === this.#small) return;
    this.#small = small;
    this.phone.emit("main", "smallWindowDidChange", small);
    this.phone.changed();
  }

  get webPage(): InAppBrowserOptions | null {
    return this.#webPage;
  }

  openWebPage(page: InAppBrowserOptions): void {
    this.phone.blurField();
    this.#webPage = page;
    this.phone.changed();
  }

  closeWebPage(): void {
    this.#webPage = null;
    this.phone.changed();
  }

  #mount(component: string, props: Record<string, unknown> = {}): boolean {
    if (!this.#components.includes(component)) return false;
    this.phone.emit("main", "mountRoot", { component, props });
    return true;
  }

  #unmount(component: string): void {
    this.phone.emit("main", "unmountRoot", { component });
  }
}
