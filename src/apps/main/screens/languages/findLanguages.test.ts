import { expect, it } from "vitest";
import {
  getTranslationLanguage,
  SERVICE_LANGUAGE_LIST,
} from "../../../../i18n/translationLanguages";
import { findLanguages } from "./findLanguages";

/** As the apps call them in German and Turkish. */
const LANGUAGE_NAMES: Record<string, string> = { de: "Deutsch", it: "İtalyanca" };
const getLanguageName = ({ tag }: { tag: string }) => LANGUAGE_NAMES[tag] ?? `Sprache ${tag}`;

it.each([
  ["span", "es-ES"],
  ["ESPAÑOL", "es-MX"],
  [" deutsch ", "de"],
  ["日本", "ja"],
  ["italyanca", "it"],
])("%j finds %s by one of its names", (query, code) => {
  const matches = findLanguages(SERVICE_LANGUAGE_LIST, query, getLanguageName);
  expect(matches).toContain(getTranslationLanguage(code));
  expect(matches.length).toBeLessThan(10);
});

it("shows all for blanks, and none for what no language is called", () => {
  expect(findLanguages(SERVICE_LANGUAGE_LIST, "  ", getLanguageName)).toBe(SERVICE_LANGUAGE_LIST);
  expect(findLanguages(SERVICE_LANGUAGE_LIST, "klingt gut", getLanguageName)).toEqual([]);
});
