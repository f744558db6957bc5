import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface AttributionOptions {
  appToken: string;
  environment: "sandbox" | "production";
  /** How long to wait for the user's decision about tracking, in seconds. */
  consentWait: number;
  verbose: boolean;
}

/** The advertisement that led the user to install the app. */
export interface Attribution {
  network?: string;
  campaign?: string;
  adgroup?: string;
  creative?: string;
}

export interface InstallAttributionModuleSpec extends TurboModule {
  /** Called once, when the main app starts. */
  start(options: AttributionOptions): Promise<void>;
  getAdvertisingId(): Promise<string>;
  /**
   * Asks the user for permission to track them, which only iOS requires. Resolves to 3 if they
   * agree.
   */
  requestTracking?(): Promise<number>;
  trackEvent(eventToken: string): Promise<void>;
  /** Adds a parameter to every event; null removes it. */
  setParameter(name: "adjust_user_key", value: string | null): Promise<void>;
  getAttribution(timeoutMs: number): Promise<Attribution | null>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const InstallAttributionModule = TurboModuleRegistry.get<InstallAttributionModuleSpec>(
  "InstallAttributionModule",
);
