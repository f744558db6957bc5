import { INTERFACE_LANGUAGE_TAGS, type InterfaceLanguageTag } from "./interfaceLanguages";

/** The translations for one language, keyed by translation key. */
export type Translations = Readonly<Record<string, string>>;

export type LocaleFilesMap = Readonly<Record<InterfaceLanguageTag, () => Translations>>;

/**
 * Returns a map from each interface language to a function that loads its translations.
 * `filesByPath` contains the translation files of one app.
 */
export function createLocaleFilesMap(filesByPath: Record<string, Translations>): LocaleFilesMap {
  const getTranslations = (tag: InterfaceLanguageTag) => {
    // British and American English share the file "en.json".
    const fileName = tag.startsWith("en-") ? "en" : tag;
    return filesByPath[`./${fileName}.json`] ?? {};
  };
  return Object.fromEntries(
    INTERFACE_LANGUAGE_TAGS.map((tag) => [tag, () => getTranslations(tag)]),
  ) as LocaleFilesMap;
}
