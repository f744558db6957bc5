import type { LanguageListItem } from "./LanguageListItem";

/** Those whose name holds what was typed: in itself, in English or in the apps' language. */
export function findLanguages<Item extends LanguageListItem>(
  languages: readonly Item[],
  query: string,
  nameOf: (language: Item) => string,
): readonly Item[] {
  const wanted = inSmallLetters(query.trim());
  if (!wanted) return languages;
  return languages.filter((language) =>
    [language.label, language.en_label, nameOf(language)].some((name) =>
      inSmallLetters(name).includes(wanted),
    ),
  );
}

/** A Turkish "İ" would keep its dot as a letter of its own, which nobody types. */
const inSmallLetters = (text: string) => text.toLowerCase().replaceAll("i\u0307", "i");
