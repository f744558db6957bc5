/**
 * Creates only one formatter per language, because creating formatters for dates and numbers is
 * slow.
 */
export function memoizeByLanguage<Formatter>(
  createFormatter: (locale: string) => Formatter,
): (language: string) => Formatter {
  const formatters = new Map<string, Formatter>();
  return (language) => {
    const formatter = formatters.get(language) ?? createFormatter(getFormattingLocale(language));
    formatters.set(language, formatter);
    return formatter;
  };
}

function getFormattingLocale(language: string): string {
  if (language.startsWith("en")) return "en-US";
  // The apps use Latin digits in all languages, and write Serbian in Latin script.
  return `${language === "sr" ? "sr-Latn" : language}-u-nu-latn`;
}
