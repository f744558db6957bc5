import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface DeviceLocale {
  /** For example "zh-Hant-TW". */
  languageTag: string;
  /** For example "zh". */
  languageCode: string;
}

export interface LocaleModuleSpec extends TurboModule {
  /**
   * Resolves to the languages from the system settings, in order of preference. The list may be
   * empty.
   */
  getLocales(): Promise<DeviceLocale[]>;
}

export const LocaleModule = TurboModuleRegistry.getEnforcing<LocaleModuleSpec>("LocaleModule");
