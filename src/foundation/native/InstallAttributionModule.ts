import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface AttributionOptions {
  appToken: string;
  environment: "sandbox" | "production";
  /** How many seconds to wait for the user to allow or refuse tracking. */
  consentWait: number;
  verbose: boolean;
}

/** The ad that led the user to install the app. */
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
   * Asks the user for permission to track them. Resolves to 3 if the user agrees. Needed only on
   * iOS.
   */
  requestTracking?(): Promise<number>;
  trackEvent(eventToken: string): Promise<void>;
  /** Adds a parameter to all future events. Null removes the parameter. */
  setParameter(name: "adjust_user_key", value: string | null): Promise<void>;
  getAttribution(timeoutMs: number): Promise<Attribution | null>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const InstallAttributionModule = TurboModuleRegistry.get<InstallAttributionModuleSpec>(
  "InstallAttributionModule",
);
