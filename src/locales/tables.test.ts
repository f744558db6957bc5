import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

const APPS = ["main", "keyboard"];

const tables = APPS.flatMap((app) =>
  readdirSync(`src/locales/${app}`)
    .filter((file) => file.endsWith(".json") && file !== "en.json")
    .map((file) => ({ app, language: file.replace(".json", "") })),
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
