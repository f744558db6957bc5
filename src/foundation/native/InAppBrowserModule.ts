import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface InAppBrowserOptions {
  url: string;
  toolbarColor: string;
  showTitle: boolean;
  /** Whether to hide the address bar while the user scrolls down. */
  hideAddressBar: boolean;
  shareAction: boolean;
}

/**
 * Opens web pages over the main app, on Android in a custom tab. The main app is in the background
 * until the page is closed.
 */
export interface InAppBrowserModuleSpec extends TurboModule {
  /** Opens a page. Replaces any page that is already open. */
  open(options: InAppBrowserOptions): Promise<void>;
  /** Closes the page and returns to the main app. */
  close(): Promise<void>;
}

export const InAppBrowserModule =
  TurboModuleRegistry.get<InAppBrowserModuleSpec>("InAppBrowserModule");
