import type { AppLaunchInfo } from "../../src/foundation/native/AppLaunchModule";
import type { InAppBrowserOptions } from "../../src/foundation/native/InAppBrowserModule";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/** The name under which the app registers its root component. */
const ROOT_COMPONENT_NAME = "talvoran";

/**
 * Size of the picture-in-picture window, and its distance from the bottom right corner of the
 * screen, in layout points.
 */
export interface PictureInPictureWindow {
  width: number;
  height: number;
  right: number;
  bottom: number;
}

const PICTURE_IN_PICTURE_WIDTH = 150;
/** Places the window above the app names on the home screen, so that it doesn't cover them. */
const PICTURE_IN_PICTURE_POSITION = { right: 16, bottom: 116 };

/**
 * The windows of the main app: the app itself, a web page over it, and a transparent overlay over
 * any app.
 */
export class MainApp {
  /** Names of the React components that the app has registered. */
  #registeredComponents: string[] = [];
  #isOpen = true;
  #initialLink: string | null = null;
  #launchInfo: AppLaunchInfo | null = null;
  /** Whether the user has opened the app since it was last closed or its script was restarted. */
  #hasBeenShown = false;
  /**
   * Whether the user opened the app before its script had run. If so, the launch info is kept when
   * the script starts.
   */
  #isWaitingForScript = false;
  #pictureInPicture: PictureInPictureWindow | null = null;
  #overlayComponent: string | null = null;
  #webPage: InAppBrowserOptions | null = null;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {}

  /**
   * The app's `AppState`: "active" between `onResume` and `onPause` of its activity.
   *
   * Another activity on top pauses the app, for example a web page, the share sheet or a permission
   * request. A dialog, such as Android's input method picker, does not.
   */
  get appState(): AppState {
    const { foregroundApp, shareSheet, prompts } = this.phone;
    const coveringActivity =
      this.#webPage || this.#overlayComponent || shareSheet.file || prompts.current?.isActivity;
    return foregroundApp === "main" && !coveringActivity ? "active" : "background";
  }

  /** Notifies the app if its `AppState` has changed. */
  updateAppState(): void {
    const state = this.appState;
    if (state === this.#appState) return;
    this.#appState = state;
    this.phone.emit("main", "appStateDidChange", { state });
  }

  /**
   * The link that opened the app's window. Null if the app was opened without a link or is closed.
   */
  get initialLink(): string | null {
    return this.#initialLink;
  }

  /**
   * Called when the app's script starts. If the script was restarted, resets the launch info, so
   * that the app doesn't open the old link again.
   */
  onScriptStart(): void {
    this.#overlayComponent = null;
    if (this.#launchInfo && !this.#isWaitingForScript) {
      this.#launchInfo = this.#createLaunchInfo(null);
      this.#hasBeenShown = false;
    }
    this.#isWaitingForScript = false;
  }

  /**
   * Called when the app's script has run. `components` are the names of the React components that
   * it has registered.
   */
  onScriptLoaded(components: string[]): void {
    this.#registeredComponents = components;
    if (this.#isOpen) this.#mountComponent(ROOT_COMPONENT_NAME);
  }

  /**
   * How the user opened the app: with its icon or with a link. Null until the app is first in the
   * foreground, and after it is closed.
   */
  get launchInfo(): AppLaunchInfo | null {
    return this.#launchInfo;
  }

  open(link: string | null): void {
    if (!this.#isOpen) this.#mountComponent(ROOT_COMPONENT_NAME);
    this.#isOpen = true;
    this.#setPictureInPicture(null);
    if (this.#hasBeenShown) return;
    this.#hasBeenShown = true;
    this.#isWaitingForScript = this.#registeredComponents.length === 0;
    this.#launchInfo = this.#createLaunchInfo(link);
    // Give the app time to render and to subscribe to the event.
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

  /**
   * Closes the app's windows but keeps its script running. The next time the app is opened, it
   * renders from scratch.
   */
  close(): void {
    if (this.phone.foregroundApp === "main") this.phone.goHome();
    this.closeOverlay();
    this.closeWebPage();
    this.#setPictureInPicture(null);
    this.#unmountComponent(ROOT_COMPONENT_NAME);
    this.#isOpen = false;
    this.#initialLink = null;
    this.#launchInfo = null;
    this.#hasBeenShown = false;
  }

  handleLink(link: string): void {
    if (this.#isOpen) this.phone.emit("main", "url", { url: link });
    else this.#initialLink = link;
  }

  /**
   * Opens a transparent window over the current app. Returns false if the main app has not
   * registered this component.
   */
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

  /** The main app's picture-in-picture window. Null if it is not open. */
  get pictureInPicture(): PictureInPictureWindow | null {
    return this.#pictureInPicture;
  }

  enterPictureInPicture(aspectRatio: number): void {
    // Android allows picture-in-picture only for the topmost activity of the app's task.
    const isCovered = this.phone.foregroundApp === "main" && this.appState === "background";
    if (isCovered)
      throw new Error("The app cannot enter picture-in-picture while another window covers it.");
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
