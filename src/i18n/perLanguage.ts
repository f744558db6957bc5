/** What the system writes dates and figures with takes long to make: once for each language is enough. */
export function perLanguage<Made>(make: (locale: string) => Made): (language: string) => Made {
  const made = new Map<string, Made>();
  return (language) => {
    const writer = made.get(language) ?? make(localeOf(language));
    made.set(language, writer);
    return writer;
  };
}

function localeOf(language: string): string {
  if (language.startsWith("en")) return "en-US";
  // Digits are Latin everywhere in the apps, and so are the letters of their Serbian.
  return `${language === "sr" ? "sr-Latn" : language}-u-nu-latn`;
}
