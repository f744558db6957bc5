import { expect, it } from "vitest";
import {
  getTranslationLanguage,
  SERVICE_LANGUAGE_LIST,
} from "../../../../i18n/translationLanguages";
import { findLanguages } from "./findLanguages";

/**
 * Translated language names: German as in the German translation, and Italian as in the Turkish
 * one.
 */
const LANGUAGE_NAMES: Record<string, string> = { de: "Deutsch", it: "İtalyanca" };
const getLanguageName = ({ tag }: { tag: string }) => LANGUAGE_NAMES[tag] ?? `Sprache ${tag}`;

it.each([
  ["span", "es-ES"],
  ["ESPAÑOL", "es-MX"],
  [" deutsch ", "de"],
  ["日本", "ja"],
  ["italyanca", "it"],
])("the search for %j finds the language %s", (query, code) => {
  const matches = findLanguages(SERVICE_LANGUAGE_LIST, query, getLanguageName);
  expect(matches).toContain(getTranslationLanguage(code));
  expect(matches.length).toBeLessThan(10);
});

it("a blank search finds all languages", () => {
  expect(findLanguages(SERVICE_LANGUAGE_LIST, "  ", getLanguageName)).toBe(SERVICE_LANGUAGE_LIST);
  expect(findLanguages(SERVICE_LANGUAGE_LIST, "klingt gut", getLanguageName)).toEqual([]);
});
