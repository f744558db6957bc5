import { expect, test } from "vitest";
import { normalizeLanguageTag } from "./normalizeLanguageTag";

test.each([
  [undefined, "en"],
  ["", "en"],
  ["locale", "en"],
  ["de-AT", "de"],
  ["en-AU", "en"],
  ["en-GB", "en-GB"],
  ["fr-CA", "fr-CA"],
  ["fr-CH", "fr"],
  ["es-419", "es"],
  // If there are only regional variants of a language, the first one in the list is used.
  ["pt", "pt-BR"],
  ["pt-AO", "pt-BR"],
  ["pt-PT", "pt-PT"],
  ["ar-AE", "ar-EG"],
  ["zh-Hant-TW", "zh-TW"],
  ["zh-Hans-CN", "zh-CN"],
  // The script ("Hant") is ignored. Without a supported region, the first Chinese variant is used.
  ["zh-Hant", "zh-CN"],
  ["zh-Hant-MO", "zh-CN"],
  ["zh-tw", "zh-CN"],
  ["sr-Latn-RS", "sr"],
  ["nb-NO", "nb"],
  // English is the fallback for tags that match no interface language.
  ["no", "en"],
  ["fil-PH", "en"],
  ["de_DE", "en"],
])('maps the language tag "%s" to the interface language %s', (tag, language) => {
  expect(normalizeLanguageTag(tag)).toBe(language);
});
