import { createRequire } from "node:module";
import { expect, test } from "vitest";
import { createLocaleFilesMap } from "../src/i18n/createLocaleFilesMap";

const { transformFileSync } = createRequire(import.meta.url)("@babel/core");

test("the Android bundles lazy-load the translations of each language", () => {
  const { code } = transformFileSync("src/locales/keyboard/localeFilesMap.ts");
  const loaded: string[] = [];
  const folder = Object.assign((name: string) => loaded.push(name) && { name }, {
    keys: () => ["./de.json", "./en.json", "./fr.json"],
  });
  const module = { KEYBOARD_LOCALE_FILES_MAP: createLocaleFilesMap({}) };
  new Function("require", "exports", code)(
    Object.assign(() => ({ createLocaleFilesMap }), { context: () => folder }),
    module,
  );
  expect(module.KEYBOARD_LOCALE_FILES_MAP.de()).toEqual({ name: "./de.json" });
  expect(loaded).toEqual(["./de.json"]);
});
