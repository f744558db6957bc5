import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface AttributionOptions {
  appToken: string;
  environment: "sandbox" | "production";
  /** How long to wait for the answer about tracking, in seconds. */
  consentWait: number;
  verbose: boolean;
}

/** What led to the installation. */
export interface Attribution {
  network?: string;
  campaign?: string;
  adgroup?: string;
  creative?: string;
}

export interface InstallAttributionModuleSpec extends TurboModule {
  /** Once, when the main app starts. */
  start(options: AttributionOptions): Promise<void>;
  getAdvertisingId(): Promise<string>;
  /** Only iOS asks; 3 means yes. */
  requestTracking?(): Promise<number>;
  trackEvent(eventToken: string): Promise<void>;
  /** Goes with every event; null removes it. */
  setParameter(name: "adjust_user_key", value: string | null): Promise<void>;
  getAttribution(timeoutMs: number): Promise<Attribution | null>;
}

/** Only the main app has it. */
export const InstallAttributionModule = TurboModuleRegistry.get<InstallAttributionModuleSpec>(
  "InstallAttributionModule",
);
