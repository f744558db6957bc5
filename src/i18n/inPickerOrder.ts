const CHINESE = ["zh-CN", "zh-HK", "zh-TW"];

/** Recent choices first, then the others by English name, the Chinese ones last. */
export function inPickerOrder<Language extends { code: string; en_label: string }>(
  languages: readonly Language[],
  recentCodes: readonly string[],
): Language[] {
  const recent = [...new Set(recentCodes)].flatMap(
    (code) => languages.find((language) => language.code === code) ?? [],
  );
  const { compare } = new Intl.Collator(undefined, { sensitivity: "base" });
  const others = languages
    .filter((language) => !recent.includes(language))
    .sort(
      (one, other) => isChinese(one) - isChinese(other) || compare(one.en_label, other.en_label),
    );
  return [...recent, ...others];
}

function isChinese({ code }: { code: string }): number {
  return CHINESE.includes(code) ? 1 : 0;
}
