import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { INTERFACE_LANGUAGE_TAGS } from "../i18n/interfaceLanguages";

const TRANSLATED_LANGUAGES = INTERFACE_LANGUAGE_TAGS.filter((tag) => !tag.startsWith("en"));

const translationsByPath = new Map<string, Record<string, string>>();
function readTranslations(app: string, language: string): Record<string, string> {
  const path = `src/locales/${app}/${language}.json`;
  const translations = translationsByPath.get(path) ?? JSON.parse(readFileSync(path, "utf8"));
  translationsByPath.set(path, translations);
  return translations;
}

/** This text is in English in all languages. */
const ENGLISH_ONLY_KEY = "messages__error__microphone_inuse";

/** Some Gujarati texts contain the product name in Gujarati script. */
const PRODUCT_NAME_IN_GUJARATI = "ટાલ્વોરાન";

/**
 * Returns the parts of a text that must be the same in every language: its placeholders, or the
 * product name if the text consists only of that name.
 */
const getFixedParts = (text: string) =>
  text
    .replace(PRODUCT_NAME_IN_GUJARATI, "Talvoran")
    .match(/^$|^Talvoran$|{{[A-Z_]+}}/g)
    ?.sort()
    .join(" ");

const isMissingOrIncomplete = (language: string, app: string, key: string, text = "") => {
  const translation = readTranslations(app, language)[key];
  return translation === undefined || getFixedParts(translation) !== getFixedParts(text);
};

test.each(["main", "keyboard"])(
  "all translations of the %s app are complete and have the same placeholders",
  (app) => {
    const englishTexts = readTranslations(app, "en");
    const keys = new Set(
      TRANSLATED_LANGUAGES.flatMap((language) => Object.keys(readTranslations(app, language))),
    );
    const problems = [...keys, ...Object.keys(englishTexts)].flatMap((key) => {
      if (app === "main" && key === ENGLISH_ONLY_KEY) return [];
      const languages = TRANSLATED_LANGUAGES.filter((language) =>
        isMissingOrIncomplete(language, app, key, englishTexts[key]),
      );
      return languages.length > 0 ? [`${key}: ${languages.join(" ")}`] : [];
    });
    // Each entry is a translation key, followed by the languages with a missing text or
    // placeholder.
    expect([...new Set(problems)]).toEqual([]);
  },
);

test.each(["main", "keyboard"])("the translation files of the %s app are sorted by key", (app) => {
  const misplacedKeys = ["en", ...TRANSLATED_LANGUAGES].flatMap((language) => {
    const keys = Object.keys(readTranslations(app, language));
    const key = keys.find((key, index) => key < (keys[index - 1] ?? ""));
    return key ? [`${language}: ${key}`] : [];
  });
  expect(misplacedKeys).toEqual([]);
});

test("the language names in a translation file are either all capitalized or all lowercase", () => {
  const inconsistentLanguages = TRANSLATED_LANGUAGES.filter((language) => {
    const names = Object.entries(readTranslations("main", language)).flatMap(([key, text]) =>
      key.startsWith("language__language_name__") ? [text] : [],
    );
    return new Set(names.map((name) => /^\p{Ll}/u.test(name))).size > 1;
  });
  expect(inconsistentLanguages).toEqual([]);
});
