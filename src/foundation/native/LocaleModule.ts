import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface DeviceLocale {
  /**
   * Language, script and region, for example "zh-Hant-TW". From Android 14 on, the tag of a system
   * language may also contain the user's regional preferences, such as the temperature unit. Remove
   * them with `Locale.stripExtensions()`. Otherwise, the apps may choose the wrong language.
   */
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
