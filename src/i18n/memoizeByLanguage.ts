/** Caches a formatter for each language, because creating date and number formatters is slow. */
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
  // Use Latin digits in all languages, and Latin script for Serbian, as in the rest of the
  // interface.
  return `${language === "sr" ? "sr-Latn" : language}-u-nu-latn`;
}
