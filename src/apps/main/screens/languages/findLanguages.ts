import type { LanguageListItem } from "./LanguageListItem";

/** Those whose name holds what was typed: in itself, in English or in the apps' language. */
export function findLanguages<Item extends LanguageListItem>(
  languages: readonly Item[],
  query: string,
  nameOf: (language: Item) => string,
): readonly Item[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return languages;
  return languages.filter((language) =>
    [language.label, language.en_label, nameOf(language)].some((name) =>
      name.toLowerCase().includes(wanted),
    ),
  );
}
