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
  // A language that has only regional rows gets the first of them.
  ["pt", "pt-BR"],
  ["pt-AO", "pt-BR"],
  ["pt-PT", "pt-PT"],
  ["ar-AE", "ar-EG"],
  ["zh-Hant-TW", "zh-TW"],
  ["zh-Hans-CN", "zh-CN"],
  // Without a region that has a row, the script alone does not count.
  ["zh-Hant", "zh-CN"],
  ["zh-Hant-MO", "zh-CN"],
  ["zh-tw", "zh-CN"],
  ["sr-Latn-RS", "sr"],
  ["nb-NO", "nb"],
  // Codes without a row that begins with them.
  ["no", "en"],
  ["fil-PH", "en"],
  ["de_DE", "en"],
])("%s is shown in %s", (tag, language) => {
  expect(normalizeLanguageTag(tag)).toBe(language);
});
