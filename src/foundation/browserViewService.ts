import { reportFailure } from "./errorReporting";
import { InAppBrowserModule } from "./native/InAppBrowserModule";
import { requireModule } from "./native/requireModule";
import { fireAndForget } from "./tasks/fireAndForget";

export interface BrowserViewOptions {
  url: string;
  /** White when there is none. */
  barTintColor?: string;
  /** Android opens its pages from the side all the same. */
  fromBottom?: boolean;
  /** For a sign-in page: nothing to share, and the address stays in sight. */
  useAuth?: boolean;
}

type PageOptions = Omit<BrowserViewOptions, "useAuth">;

/** The phone's browser over the app. What fails is logged: the page just does not show. */
export class AndroidBrowserViewModule {
  showWeb(options: PageOptions): Promise<void> {
    return this.#open(options, true, "Failed to open InAppBrowser:");
  }

  showWebAuth(options: PageOptions): Promise<void> {
    return this.#open(options, false, "Failed to open auth page InAppBrowser:");
  }

  async dismiss(): Promise<void> {
    try {
      await getBrowserModule().close();
    } catch (error) {
      reportFailure("Failed to close InAppBrowser:", error);
    }
  }

  async #open({ url, barTintColor }: PageOptions, isRegularPage: boolean, errorMessage: string) {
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

/** Web pages over the main app. Nobody waits for them. */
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
