import type { LanguageDetectorAsyncModule, Resource } from "i18next";
import { fireAndForget } from "../foundation/tasks/fireAndForget";
import type { LocaleFilesMap, Translations } from "./createLocaleFilesMap";
import { i18n } from "./i18n";
import {
  changeInterfaceLanguageTag,
  getEffectiveInterfaceLocale,
  getStoredInterfaceLocale,
  getSystemInterfaceLocale,
} from "./interfaceLanguageChoice";
import {
  DEFAULT_INTERFACE_LANGUAGE_TAG,
  INTERFACE_LANGUAGE_TAGS,
  type InterfaceLanguageTag,
} from "./interfaceLanguages";

/**
 * Initializes the translations of this app. The app is in English until the interface language has
 * been read.
 */
export function initI18n(localeFiles: LocaleFilesMap, app: "main" | "keyboard"): void {
  if (i18n.isInitialized) return;
  fireAndForget(
    i18n.use(createLanguageDetector(app)).init({
      resources: createTranslationResources(localeFiles),
      fallbackLng: DEFAULT_INTERFACE_LANGUAGE_TAG,
      // Translation keys may contain "." and ":". Inserted values aren't escaped, because they
      // aren't HTML.
      keySeparator: false,
      nsSeparator: false,
      interpolation: { escapeValue: false },
    }),
  );
}

/** Loads the translation file of each language lazily, on first use. */
function createTranslationResources(localeFiles: LocaleFilesMap): Resource {
  const resources: Resource = {};
  for (const tag of INTERFACE_LANGUAGE_TAGS) {
    resources[tag] = {
      get translation() {
        const translations = loadTranslations(localeFiles[tag]);
        Object.defineProperty(this, "translation", { value: translations });
        return translations;
      },
    };
  }
  return resources;
}

function loadTranslations(loadFile: () => Translations): Translations {
  try {
    return loadFile();
  } catch {
    // If a translation file is damaged, fall back to English.
    return {};
  }
}

function createLanguageDetector(app: "main" | "keyboard"): LanguageDetectorAsyncModule {
  const detect = app === "main" ? detectMainAppLanguage : detectKeyboardLanguage;
  return { type: "languageDetector", async: true, callbackApi: false, detect };
}

/**
 * Returns the interface language and stores it for the keyboard, because the main app determines
 * the language of both apps.
 */
async function detectMainAppLanguage(): Promise<InterfaceLanguageTag> {
  try {
    const tag = await getEffectiveInterfaceLocale();
    changeInterfaceLanguageTag(tag).catch(() => {});
    return tag;
  } catch {
    // Use the device's language for now, but don't store it: that would overwrite the language that
    // the user has selected.
    return getSystemInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
  }
}

function detectKeyboardLanguage(): Promise<InterfaceLanguageTag> {
  return getStoredInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
}
