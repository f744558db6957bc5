import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface InAppBrowserOptions {
  url: string;
  toolbarColor: string;
  showTitle: boolean;
  /** While the page scrolls. */
  hideAddressBar: boolean;
  shareAction: boolean;
}

/**
 * Web pages over the main app, which is in the background until the page is closed. On Android,
 * a custom tab.
 */
export interface InAppBrowserModuleSpec extends TurboModule {
  /** Replaces an open page. */
  open(options: InAppBrowserOptions): Promise<void>;
  /** Brings the main app's activity back to the front. */
  close(): Promise<void>;
}

export const InAppBrowserModule =
  TurboModuleRegistry.get<InAppBrowserModuleSpec>("InAppBrowserModule");
