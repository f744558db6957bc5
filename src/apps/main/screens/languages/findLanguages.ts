import type { LanguageListItem } from "./LanguageListItem";

/** Returns the languages whose own, English or translated name contains the query. */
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

/**
 * Converts a text to lower case. The Turkish "İ" would become an "i" with a combining dot, which
 * users don't type.
 */
const normalizeCase = (text: string) => text.toLowerCase().replaceAll("i\u0307", "i");
