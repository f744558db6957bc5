import { reportFailure } from "./errorReporting";
import { InAppBrowserModule } from "./native/InAppBrowserModule";
import { requireModule } from "./native/requireModule";
import { fireAndForget } from "./tasks/fireAndForget";

export interface BrowserViewOptions {
  url: string;
  /** Color of the browser's toolbar. White by default. */
  barTintColor?: string;
  /** Whether the page slides in from the bottom of the screen. Has no effect on Android. */
  fromBottom?: boolean;
  /** For sign-in pages: hides the share button and keeps the address bar visible. */
  useAuth?: boolean;
}

type PageOptions = Omit<BrowserViewOptions, "useAuth">;

/** Opens web pages in an in-app browser. Errors are logged instead of thrown. */
export class AndroidBrowserViewModule {
  showWeb(options: PageOptions): Promise<void> {
    return this.#openBrowser(options, true, "Failed to open InAppBrowser:");
  }

  showWebAuth(options: PageOptions): Promise<void> {
    return this.#openBrowser(options, false, "Failed to open auth page InAppBrowser:");
  }

  async dismiss(): Promise<void> {
    try {
      await getBrowserModule().close();
    } catch (error) {
      reportFailure("Failed to close InAppBrowser:", error);
    }
  }

  async #openBrowser(
    { url, barTintColor }: PageOptions,
    isRegularPage: boolean,
    errorMessage: string,
  ) {
    try {
      await getBrowserModule().open({
        url,
        toolbarColor: barTintColor || "#FFFFFF",
        showTitle: true,
        hideAddressBar: isRegularPage,
        shareAction: isRegularPage,
      });
    } catch (error) {
      reportFailure(errorMessage, error);
    }
  }
}

const getBrowserModule = () => requireModule(InAppBrowserModule, "InAppBrowserModule");

export const BrowserViewModule = new AndroidBrowserViewModule();

/** Opens and closes web pages over the main app. Returns without waiting for the browser. */
export class BrowserViewService {
  show({ useAuth, ...options }: BrowserViewOptions): void {
    if (useAuth) fireAndForget(BrowserViewModule.showWebAuth(options));
    else fireAndForget(BrowserViewModule.showWeb(options));
  }

  dismiss(): void {
    fireAndForget(BrowserViewModule.dismiss());
  }
}

export const browserViewService = new BrowserViewService();
