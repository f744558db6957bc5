import { INTERFACE_LANGUAGE_TAGS, type InterfaceLanguageTag } from "./interfaceLanguages";

/** The texts of one language by their translation keys. */
export type Translations = Readonly<Record<string, string>>;

export type LocaleFilesMap = Readonly<Record<InterfaceLanguageTag, () => Translations>>;

/**
 * Returns a function for each interface language that returns its texts. `filesByPath` contains the
 * translation files of one folder.
 */
export function createLocaleFilesMap(filesByPath: Record<string, Translations>): LocaleFilesMap {
  const getTranslations = (tag: InterfaceLanguageTag) => {
    // British and American English have no files of their own.
    const fileName = tag.startsWith("en-") ? "en" : tag;
    return filesByPath[`./${fileName}.json`] ?? {};
  };
  return Object.fromEntries(
    INTERFACE_LANGUAGE_TAGS.map((tag) => [tag, () => getTranslations(tag)]),
  ) as LocaleFilesMap;
}
