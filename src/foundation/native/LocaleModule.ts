import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface DeviceLocale {
  /** "zh-Hant-TW" */
  languageTag: string;
  /** "zh" */
  languageCode: string;
}

export interface LocaleModuleSpec extends TurboModule {
  /** The person's languages in their order; there may be none. */
  getLocales(): Promise<DeviceLocale[]>;
}

export const LocaleModule = TurboModuleRegistry.getEnforcing<LocaleModuleSpec>("LocaleModule");
