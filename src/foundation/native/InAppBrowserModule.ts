import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface InAppBrowserOptions {
  url: string;
  toolbarColor: string;
  showTitle: boolean;
  /** Whether the address bar disappears while the user scrolls down the page. */
  hideAddressBar: boolean;
  shareAction: boolean;
}

/**
 * Web pages that open over the main app, which is in the background until the page is closed. On
 * Android, they open in a custom tab.
 */
export interface InAppBrowserModuleSpec extends TurboModule {
  /** Replaces a page that is already open. */
  open(options: InAppBrowserOptions): Promise<void>;
  /** Closes the page, and brings the main app's activity back to the foreground. */
  close(): Promise<void>;
}

export const InAppBrowserModule =
  TurboModuleRegistry.get<InAppBrowserModuleSpec>("InAppBrowserModule");
