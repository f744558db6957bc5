import type { LanguageListItem } from "./LanguageListItem";

/** Returns the languages whose native, English or translated name contains the query. */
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
 * Converts a string to lower case. Also removes the combining dot that `toLowerCase` adds to the
 * Turkish "İ", because users don't type it.
 */
const normalizeCase = (text: string) => text.toLowerCase().replaceAll("i\u0307", "i");
