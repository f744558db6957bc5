import type { LanguageListItem } from "./LanguageListItem";

/** Those whose name holds what was typed: in itself, in English or in the apps' language. */
export function findLanguages<Item extends LanguageListItem>(
  languages: readonly Item[],
  query: string,
  getTranslatedName: (language: Item) => string,
): readonly Item[] {
  const normalizedQuery = normalizeCase(query.trim());
  if (!normalizedQuery) return languages;
  return languages.filter((language) =>
    [language.label, language.en_label, getTranslatedName(language)].some((name) =>
      normalizeCase(name).includes(normalizedQuery),
    ),
  );
}

/** A Turkish "İ" would keep its dot as a letter of its own, which nobody types. */
const normalizeCase = (text: string) => text.toLowerCase().replaceAll("i\u0307", "i");
