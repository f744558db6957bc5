import type { AppLaunchInfo } from "../../src/foundation/native/AppLaunchModule";
import type { InAppBrowserOptions } from "../../src/foundation/native/InAppBrowserModule";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/** The app's own window, under the name that it registers it with. */
const ROOT_COMPONENT = "talvoran";

/** Its size, and how far it is from the screen's corner, in layout points. */
export interface PictureInPictureWindow {
  width: number;
  height: number;
  right: number;
  bottom: number;
}

const PICTURE_IN_PICTURE_WIDTH = 150;
/** Above the names of the apps on the home screen. */
const PICTURE_IN_PICTURE_POSITION = { right: 16, bottom: 116 };

/**
 * The windows of the main app: its own, a web page over that, and a transparent
 * one over whatever else shows.
 */
export class MainApp {
  /** What the app can draw. */
  #registeredComponents: string[] = [];
  #isOpen = true;
  #initialLink: string | null = null;
  #launchInfo: AppLaunchInfo | null = null;
  /** Somebody has seen this run of the script. */
  #hasBeenShown = false;
  /** That launch has still to start it. */
  #isWaitingForScript = false;
  #pictureInPicture: PictureInPictureWindow | null = null;
  #overlayComponent: string | null = null;
  #webPage: InAppBrowserOptions | null = null;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {}

  /**
   * "active" between `onResume` and `onPause` of the app's activity. Another activity over it
   * pauses the app: a web page, the share sheet, a question for a permission. A dialog does not,
   * as the list of keyboards is one.
   */
  get appState(): AppState {
    const { foregroundApp, shareSheet, prompts } = this.phone;
    const coveringActivity =
      this.#webPage || this.#overlayComponent || shareSheet.file || prompts.current?.isActivity;
    return foregroundApp === "main" && !coveringActivity ? "active" : "background";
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
  onScriptStart(): void {
    this.#overlayComponent = null;
    if (this.#launchInfo && !this.#isWaitingForScript) {
      this.#launchInfo = this.#createLaunchInfo(null);
      this.#hasBeenShown = false;
    }
    this.#isWaitingForScript = false;
  }

  /** Its script has run, and has registered these components. */
  onScriptLoaded(components: string[]): void {
    this.#registeredComponents = components;
    if (this.#isOpen) this.#mountComponent(ROOT_COMPONENT);
  }

  /** How it came to the front for the first time since it was opened. */
  get launchInfo(): AppLaunchInfo | null {
    return this.#launchInfo;
  }

  open(link: string | null): void {
    if (!this.#isOpen) this.#mountComponent(ROOT_COMPONENT);
    this.#isOpen = true;
    this.#setPictureInPicture(null);
    if (this.#hasBeenShown) return;
    this.#hasBeenShown = true;
    this.#isWaitingForScript = this.#registeredComponents.length === 0;
    this.#launchInfo = this.#createLaunchInfo(link);
    // Once its page is drawn, and listens.
    this.phone.clock.runAfter(500, () => this.phone.emit("main", "launchStatusConfirmed", {}));
  }

  #createLaunchInfo(link: string | null): AppLaunchInfo {
    return {
      launchType: "cold",
      launchReason: link ? "link" : "icon",
      launchURL: link,
      launchTimestamp: this.phone.clock.now(),
    };
  }

  /** The script goes on: opened again, the app is drawn anew. */
  close(): void {
    if (this.phone.foregroundApp === "main") this.phone.goHome();
    this.closeOverlay();
    this.closeWebPage();
    this.#setPictureInPicture(null);
    this.#unmountComponent(ROOT_COMPONENT);
    this.#isOpen = false;
    this.#initialLink = null;
    this.#launchInfo = null;
    this.#hasBeenShown = false;
  }

  handleLink(link: string): void {
    if (this.#isOpen) this.phone.emit("main", "url", { url: link });
    else this.#initialLink = link;
  }

  /** False when the app has no such component. */
  openOverlay(component: string, props: Record<string, unknown>): boolean {
    this.closeOverlay();
    if (!this.#mountComponent(component, props)) return false;
    this.#overlayComponent = component;
    this.phone.notifyListeners();
    return true;
  }

  closeOverlay(): void {
    if (!this.#overlayComponent) return;
    this.#unmountComponent(this.#overlayComponent);
    this.#overlayComponent = null;
    this.phone.notifyListeners();
  }

  get hasOverlay(): boolean {
    return this.#overlayComponent !== null;
  }

  /** Shown in a corner over another app, until a person comes back to this one. */
  get pictureInPicture(): PictureInPictureWindow | null {
    return this.#pictureInPicture;
  }

  enterPictureInPicture(aspectRatio: number): void {
    // Android takes only the activity on top of the app's task.
    const isCovered = this.phone.foregroundApp === "main" && this.appState === "background";
    if (isCovered) throw new Error("Another window lies over the app.");
    if (this.phone.foregroundApp === "main") this.phone.goHome();
    const height = Math.round(PICTURE_IN_PICTURE_WIDTH / aspectRatio);
    this.#setPictureInPicture({
      width: PICTURE_IN_PICTURE_WIDTH,
      height,
      ...PICTURE_IN_PICTURE_POSITION,
    });
  }

  #setPictureInPicture(pictureInPicture: PictureInPictureWindow | null): void {
    if (pictureInPicture === this.#pictureInPicture) return;
    this.#pictureInPicture = pictureInPicture;
    this.phone.emit("main", "smallWindowDidChange", pictureInPicture);
    this.phone.notifyListeners();
  }

  get webPage(): InAppBrowserOptions | null {
    return this.#webPage;
  }

  openWebPage(options: InAppBrowserOptions): void {
    this.phone.blurField();
    this.#webPage = options;
    this.phone.notifyListeners();
  }

  closeWebPage(): void {
    this.#webPage = null;
    this.phone.notifyListeners();
  }

  #mountComponent(component: string, props: Record<string, unknown> = {}): boolean {
    if (!this.#registeredComponents.includes(component)) return false;
    this.phone.emit("main", "mountRoot", { component, props });
    return true;
  }

  #unmountComponent(component: string): void {
    this.phone.emit("main", "unmountRoot", { component });
  }
}
