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
  // For a language that has only regional variants, the first variant in the list is used.
  ["pt", "pt-BR"],
  ["pt-AO", "pt-BR"],
  ["pt-PT", "pt-PT"],
  ["ar-AE", "ar-EG"],
  ["zh-Hant-TW", "zh-TW"],
  ["zh-Hans-CN", "zh-CN"],
  // Without a variant for the region, the script alone has no effect.
  ["zh-Hant", "zh-CN"],
  ["zh-Hant-MO", "zh-CN"],
  ["zh-tw", "zh-CN"],
  ["sr-Latn-RS", "sr"],
  ["nb-NO", "nb"],
  // No interface language begins with these codes.
  ["no", "en"],
  ["fil-PH", "en"],
  ["de_DE", "en"],
])('selects the interface language for the tag "%s": %s', (tag, language) => {
  expect(normalizeLanguageTag(tag)).toBe(language);
});
