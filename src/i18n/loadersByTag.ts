import { INTERFACE_LANGUAGE_TAGS, type InterfaceLanguageTag } from "./interfaceLanguages";

/** One language's texts by key. */
export type StringCatalogue = Readonly<Record<string, string>>;

export type LocaleFilesMap = Readonly<Record<InterfaceLanguageTag, () => StringCatalogue>>;

/** One loader per interface language, from the files that a folder holds. */
export function loadersByTag(files: Record<string, StringCatalogue>): LocaleFilesMap {
  const load = (tag: InterfaceLanguageTag) => {
    // British and American English share the source texts.
    const file = tag.startsWith("en-") ? "en" : tag;
    return files[`./${file}.json`] ?? {};
  };
  return Object.fromEntries(
    INTERFACE_LANGUAGE_TAGS.map((tag) => [tag, () => load(tag)]),
  ) as LocaleFilesMap;
}
