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

/** Starts this app's texts, in English until its language is known. */
export function initI18n(localeFiles: LocaleFilesMap, app: "main" | "keyboard"): void {
  if (i18n.isInitialized) return;
  fireAndForget(
    i18n.use(createLanguageDetector(app)).init({
      resources: createResources(localeFiles),
      fallbackLng: DEFAULT_INTERFACE_LANGUAGE_TAG,
      // Keys are plain names, and people's words show as they were written.
      keySeparator: false,
      nsSeparator: false,
      interpolation: { escapeValue: false },
    }),
  );
}

/** Each language's table is loaded when a text of that language is first looked up. */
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
    // The texts of a language with a broken table show in English.
    return {};
  }
}

function createLanguageDetector(app: "main" | "keyboard"): LanguageDetectorAsyncModule {
  const detect = app === "main" ? detectMainAppLanguage : detectKeyboardLanguage;
  return { type: "languageDetector", async: true, callbackApi: false, detect };
}

/** The main app decides for both, so it stores what it found and tells the keyboard. */
async function detectMainAppLanguage(): Promise<InterfaceLanguageTag> {
  try {
    const tag = await getEffectiveInterfaceLocale();
    changeInterfaceLanguageTag(tag).catch(() => {});
    return tag;
  } catch {
    // An unreadable choice is still a choice: nothing is written over it.
    return getSystemInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
  }
}

function detectKeyboardLanguage(): Promise<InterfaceLanguageTag> {
  return getStoredInterfaceLocale().catch(() => DEFAULT_INTERFACE_LANGUAGE_TAG);
}
