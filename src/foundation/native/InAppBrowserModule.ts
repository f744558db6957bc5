import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface InAppBrowserOptions {
  url: string;
  toolbarColor: string;
  showTitle: boolean;
  /** While the page scrolls. */
  hideAddressBar: boolean;
  shareAction: boolean;
}

/** Web pages over the main app, which is in the background until the page is closed. */
export interface InAppBrowserModuleSpec extends TurboModule {
  /** Replaces an open page. */
  open(options: InAppBrowserOptions): Promise<void>;
  close(): Promise<void>;
}

export const InAppBrowserModule =
  TurboModuleRegistry.get<InAppBrowserModuleSpec>("InAppBrowserModule");
