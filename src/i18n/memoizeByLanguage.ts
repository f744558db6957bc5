/** What the system writes dates and figures with takes long to make: once for each language is enough. */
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
  // Digits are Latin everywhere in the apps, and so are the letters of their Serbian.
  return `${language === "sr" ? "sr-Latn" : language}-u-nu-latn`;
}
