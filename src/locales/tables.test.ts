import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { describe, expect, test } from "vitest";
import { INTERFACE_LANGUAGE_TAG_MAP, isInterfaceLanguageTag } from "../i18n/interfaceLanguages";
import { SERVICE_LANGUAGE_LIST } from "../i18n/translationLanguages";

type Table = Record<string, string>;

const read = (app: string, file: string): Table =>
  JSON.parse(readFileSync(`src/locales/${app}/${file}`, "utf8"));
const main = read("main", "en.json");
const keyboard = read("keyboard", "en.json");
const placeholders = (text = "") => text.match(/{{[A-Z_]+}}/g)?.sort() ?? [];

describe.each([
  // Translators work from these keys: another key is another text in every language.
  ["main", main, 568, "7a893e1993a62b0c"],
  ["keyboard", keyboard, 188, "8ccd07c632c55b8c"],
])("the tables of the %s app", (app, english, count, digest) => {
  test("have the keys that were agreed on", () => {
    const keys = Object.keys(english);
    expect(keys).toHaveLength(count);
    expect(createHash("sha256").update(keys.join("\n")).digest("hex").slice(0, 16)).toBe(digest);
  });

  test("fit the English one in every language", () => {
    const faults = readdirSync(`src/locales/${app}`)
      .filter((file) => file.endsWith(".json"))
      .flatMap((file) => {
        if (!isInterfaceLanguageTag(file.replace(".json", ""))) return `${file} is no language`;
        return Object.entries(read(app, file))
          .filter(
            ([key, text]) =>
              !(key in english) || `${placeholders(text)}` !== `${placeholders(english[key])}`,
          )
          .map(([key]) => `${file}: ${key}`);
      });
    expect(faults).toEqual([]);
  });
});

test("both apps say the same where they share a key", () => {
  const shared = Object.entries(keyboard).filter(([key]) => key in main);
  expect(shared).toHaveLength(139);
  expect(main).toMatchObject(Object.fromEntries(shared));
});

test("every language that can be chosen has its name", () => {
  for (const { code, en_label } of [
    ...SERVICE_LANGUAGE_LIST,
    ...Object.values(INTERFACE_LANGUAGE_TAG_MAP),
  ]) {
    expect(main[`language__language_name__${code}`]).toBe(en_label);
  }
});
