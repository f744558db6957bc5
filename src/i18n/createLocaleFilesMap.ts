import { INTERFACE_LANGUAGE_TAGS, type InterfaceLanguageTag } from "./interfaceLanguages";

/** One language's texts by key. */
export type Translations = Readonly<Record<string, string>>;

export type LocaleFilesMap = Readonly<Record<InterfaceLanguageTag, () => Translations>>;

/** One loader per interface language, from the files that a folder holds. */
export function createLocaleFilesMap(filesByPath: Record<string, Translations>): LocaleFilesMap {
  const getTranslations = (tag: InterfaceLanguageTag) => {
    // British and American English share the source texts.
    const fileName = tag.startsWith("en-") ? "en" : tag;
    return filesByPath[`./${fileName}.json`] ?? {};
  };
  return Object.fromEntries(
    INTERFACE_LANGUAGE_TAGS.map((tag) => [tag, () => getTranslations(tag)]),
  ) as LocaleFilesMap;
}
