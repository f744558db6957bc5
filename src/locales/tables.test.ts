import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { INTERFACE_LANGUAGE_TAGS } from "../i18n/interfaceLanguages";

const TRANSLATED = INTERFACE_LANGUAGE_TAGS.filter((tag) => !tag.startsWith("en"));

const tables = ["main", "keyboard"].flatMap((app) =>
  TRANSLATED.map((language) => ({ app, language })),
);

const read = (app: string, language: string): Record<string, string> =>
  JSON.parse(readFileSync(`src/locales/${app}/${language}.json`, "utf8"));

/** The main app says this one in English everywhere. */
const ENGLISH_ONLY = "messages__error__microphone_inuse";

/** Some of its pages write the product's name in Gujarati letters. */
const NAME_IN_GUJARATI = "ટાલ્વોરાન";

/** What every language has in common: the rows in their order, and what the code puts into them. */
const rows = (app: string, language: string) =>
  Object.entries(read(app, language))
    .filter(([key]) => app !== "main" || key !== ENGLISH_ONLY)
    .map(([key, text]) => [
      key,
      text
        .replace(NAME_IN_GUJARATI, "Talvoran")
        .match(/^$|^Talvoran$|{{[A-Z_]+}}/g)
        ?.sort(),
    ]);

test.each(tables)("the $app app's texts in $language fit the English ones", ({ app, language }) => {
  expect(rows(app, language)).toEqual(rows(app, "en"));
});
