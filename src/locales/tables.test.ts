import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { INTERFACE_LANGUAGE_TAGS } from "../i18n/interfaceLanguages";

const TRANSLATED = INTERFACE_LANGUAGE_TAGS.filter((tag) => !tag.startsWith("en"));

const tables = new Map<string, Record<string, string>>();
function read(app: string, language: string): Record<string, string> {
  const path = `src/locales/${app}/${language}.json`;
  const table = tables.get(path) ?? JSON.parse(readFileSync(path, "utf8"));
  tables.set(path, table);
  return table;
}

/** The main app says this one in English everywhere. */
const ENGLISH_ONLY = "messages__error__microphone_inuse";

/** Some of its pages write the product's name in Gujarati letters. */
const NAME_IN_GUJARATI = "ટાલ્વોરાન";

/** What every language has in common: what the code puts into a text, and the name that stands alone. */
const frameOf = (text: string) =>
  text
    .replace(NAME_IN_GUJARATI, "Talvoran")
    .match(/^$|^Talvoran$|{{[A-Z_]+}}/g)
    ?.sort()
    .join(" ");

const misses = (language: string, app: string, key: string, text = "") => {
  const own = read(app, language)[key];
  return own === undefined || frameOf(own) !== frameOf(text);
};

test.each(["main", "keyboard"])("the %s app has each text in every language", (app) => {
  const english = read(app, "en");
  const keys = new Set(TRANSLATED.flatMap((language) => Object.keys(read(app, language))));
  const faults = [...keys, ...Object.keys(english)].flatMap((key) => {
    if (app === "main" && key === ENGLISH_ONLY) return [];
    const languages = TRANSLATED.filter((language) => misses(language, app, key, english[key]));
    return languages.length > 0 ? [`${key}: ${languages.join(" ")}`] : [];
  });
  // Missing there, or without something that the code puts into it.
  expect([...new Set(faults)]).toEqual([]);
});

test.each(["main", "keyboard"])("the rows of the %s app stand in ascending order", (app) => {
  const misplaced = ["en", ...TRANSLATED].flatMap((language) => {
    const keys = Object.keys(read(app, language));
    const key = keys.find((key, index) => key < (keys[index - 1] ?? ""));
    return key ? [`${language}: ${key}`] : [];
  });
  expect(misplaced).toEqual([]);
});

test("the languages' names begin alike, as one list shows them all", () => {
  const mixed = TRANSLATED.filter((language) => {
    const names = Object.entries(read("main", language)).flatMap(([key, text]) =>
      key.startsWith("language__language_name__") ? [text] : [],
    );
    return new Set(names.map((name) => /^\p{Ll}/u.test(name))).size > 1;
  });
  expect(mixed).toEqual([]);
});
