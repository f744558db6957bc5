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

/** Initializes this app's translations. Texts are English until the app's language is known. */
export function initI18n(localeFiles: LocaleFilesMap, app: "main" | "keyboard"): void {
  if (i18n.isInitialized) return;
  fireAndForget(
    i18n.use(createLanguageDetector(app)).init({
      resources: createResources(localeFiles),
      fallbackLng: DEFAULT_INTERFACE_LANGUAGE_TAG,
      // Translation keys are plain names without separators, and values are inserted without
      // escaping.
      keySeparator: false,
      nsSeparator: false,
      interpolation: { escapeValue: false },
    }),
  );
}

/** The translation file of a language is loaded when one of its texts is first needed. */
function createResources(localeFiles: LocaleFilesMap): Resource {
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
    // If a translation file is damaged, the texts of that language are displayed in English.
    return {};
  }
}

function createLanguageDetector(app: "main" | "keyboard"): LanguageDetectorAsyncModule {
  const detect = app === "main" ? detectMainAppLanguage : detectKeyboardLanguage;
  return { type: "languageDetector", async: true, callbackApi: false, detect };
}

/**
 * The main app determines the language of both apps: it stores the language, and notifies the
 * keyboard.
 */
async function detectMainAppLanguage(): Promise<InterfaceLanguageTag> {
  try {
    const tag = await getEffectiveInterfaceLocale();
    changeInterfaceLanguageTag(tag).catch(() => {});
    return tag;
  } catch {
    // A stored language that can't be read must not be overwritten.
    return getSystemInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
  }
}

function detectKeyboardLanguage(): Promise<InterfaceLanguageTag> {
  return getStoredInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
}
