const CHINESE_LANGUAGE_CODES = ["zh-CN", "zh-HK", "zh-TW"];

/**
 * Sorts languages for a language picker: recently selected ones first, then the others by English
 * name, with Chinese at the end.
 */
export function sortForLanguagePicker<Language extends { code: string; en_label: string }>(
  languages: readonly Language[],
  recentCodes: readonly string[],
): Language[] {
  const recentLanguages = [...new Set(recentCodes)].flatMap(
    (code) => languages.find((language) => language.code === code) ?? [],
  );
  const { compare } = new Intl.Collator(undefined, { sensitivity: "base" });
  const otherLanguages = languages
    .filter((language) => !recentLanguages.includes(language))
    .sort((a, b) => getSortGroup(a) - getSortGroup(b) || compare(a.en_label, b.en_label));
  return [...recentLanguages, ...otherLanguages];
}

function getSortGroup({ code }: { code: string }): number {
  return CHINESE_LANGUAGE_CODES.includes(code) ? 1 : 0;
}
