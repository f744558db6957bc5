import { expect, test } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";
import { INTERFACE_LANGUAGE_TAGS } from "./interfaceLanguages";
import { SERVICE_LANGUAGE_LIST } from "./translationLanguages";

const openMainApp = () =>
  new TestPhone().loadInApp("main", async () => ({
    ...(await import("./interfaceLanguageChoice")),
    ...(await import("./translationLanguages")),
  }));

const CHINESE_LANGUAGE_CODES = ["zh-CN", "zh-HK", "zh-TW"];

test("moves the selected translation language to the top of the list of recent languages", async () => {
  const modules = await openMainApp();
  const { getStorageTranslationLanguageCodes, setStorageTranslationLanguageCode } = modules;
  expect(await modules.getStorageInterfaceLanguageTags()).toEqual([]);
  expect(await getStorageTranslationLanguageCodes()).toEqual([]);
  for (const code of ["fr-FR", "ja", "fr-FR"]) await setStorageTranslationLanguageCode(code);
  expect(await getStorageTranslationLanguageCodes()).toEqual(["fr-FR", "ja"]);
});

test.each([
  {
    recent: [],
    first: ["am", "ar-EG", "ar-SA", "hy", "bn"],
    last: ["vi", ...CHINESE_LANGUAGE_CODES],
  },
  {
    recent: ["zh-TW", "xx", "fr", "fr"],
    first: ["zh-TW", "fr", "am"],
    last: ["vi", "zh-CN", "zh-HK"],
  },
  { recent: ["locale", "fr"], first: ["am"], last: CHINESE_LANGUAGE_CODES },
])(
  "sorts the interface language picker by recent use and name (recently selected: $recent)",
  async ({ recent, first, last }) => {
    const { getInterfaceLanguages, setStorageInterfaceLanguageTag } = await openMainApp();
    await setStorageInterfaceLanguageTag("de");
    const codes = (await getInterfaceLanguages(recent)).map(({ code }) => code);
    expect(codes.toSorted()).toEqual(INTERFACE_LANGUAGE_TAGS.toSorted());
    expect(codes.slice(0, first.length)).toEqual(first);
    expect(codes.slice(-last.length)).toEqual(last);
    expect((await getInterfaceLanguages())[0]?.code).toBe("de");
  },
);

test("the translation language picker lists recently used languages first, then all others alphabetically", async () => {
  const { getTranslationLanguages, setStorageTranslationLanguageCode } = await openMainApp();
  await setStorageTranslationLanguageCode("ja");
  const codes = (await getTranslationLanguages()).map(({ code }) => code);
  expect(codes.toSorted()).toEqual(SERVICE_LANGUAGE_LIST.map(({ code }) => code).toSorted());
  expect(codes.slice(0, 3)).toEqual(["ja", "af", "sq"]);
  expect(codes.slice(codes.indexOf("mt")).slice(0, 3)).toEqual(["mt", "mi", "mr"]);
  expect(codes.slice(-3)).toEqual(CHINESE_LANGUAGE_CODES);
});

test("falls back to US English for an unknown translation language", async () => {
  const { getTranslationLanguage } = await openMainApp();
  expect(["es-ES", "es", "fr", undefined].map((code) => getTranslationLanguage(code).code)).toEqual(
    ["es-ES", "en-US", "en-US", "en-US"],
  );
});
