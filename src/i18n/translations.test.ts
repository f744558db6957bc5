import { beforeAll, expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";
import { KEYBOARD_LOCALE_FILES_MAP } from "../locales/keyboard/localeFilesMap";
import { MAIN_LOCALE_FILES_MAP } from "../locales/main/localeFilesMap";

const loadModules = async () => ({
  ...(await import("./i18n")),
  ...(await import("./initI18n")),
  ...(await import("./getInputMethodVariantLabel")),
  ...(await import("./audioExceptionMessages")),
});
let main: Awaited<ReturnType<typeof loadModules>>;
let keyboard: typeof main;

beforeAll(async () => {
  const phone = new TestPhone();
  main = await phone.loadInApp("main", loadModules);
  keyboard = await phone.loadInApp("keyboard", loadModules);
  const loadBrokenFile = () => {
    throw new Error("This translation file is damaged.");
  };
  const localeFiles = {
    ...MAIN_LOCALE_FILES_MAP,
    es: () => ({ common__done: "Listo", common__select: "Elegir" }),
    "es-MX": () => ({ common__select: "Seleccionar" }),
    "zh-TW": () => ({ input_method__display_variant__pinyin_qwerty: "拼音 - 全鍵盤" }),
    fr: loadBrokenFile,
  };
  main.initI18n(localeFiles, "main");
  keyboard.initI18n(KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  await vi.waitFor(() => expect(main.i18n.isInitialized && keyboard.i18n.isInitialized).toBe(true));
});

test.each([
  ["es-MX", "common__select", "Seleccionar"],
  ["es-MX", "common__done", "Listo"],
  ["es-MX", "common__manage", "Manage"],
  ["zh-TW", "common__manage", "Manage"],
  ["en-GB", "common__manage", "Manage"],
  ["fr", "common__manage", "Manage"],
])("in the language %s, the key %s is translated as '%s'", (lng, key, text) => {
  expect(main.t(key, { lng })).toBe(text);
});

test.each([
  [
    "inserts quotes and HTML without escaping them",
    "dictionary__add__success",
    { TERM: `O'Neil & "<b>"` },
    `Added "O'Neil & "<b>""`,
  ],
  [
    "doesn't interpret i18next syntax in inserted values",
    "dictionary__add__success",
    { TERM: "$t(common__done) {{TERM}}" },
    'Added "$t(common__done) {{TERM}}"',
  ],
  [
    "keeps a placeholder if no value is given for it",
    "dictionary__add__success",
    undefined,
    'Added "{{TERM}}"',
  ],
  [
    "replaces a placeholder with an empty value",
    "dictionary__add__success",
    { TERM: "" },
    'Added ""',
  ],
  [
    "returns the translation key itself if it is unknown",
    "home__no.such:key",
    undefined,
    "home__no.such:key",
  ],
  [
    "returns the default text for an unknown translation key",
    "home__none",
    { defaultValue: "Immediately" },
    "Immediately",
  ],
  [
    "returns the translation key itself if only the keyboard has a text for it",
    "voice_dictation__speak_tip__tap",
    undefined,
    "voice_dictation__speak_tip__tap",
  ],
])("t() in the main app %s", (_, key, options, text) => {
  expect(main.t(key, options)).toBe(text);
});

test("t() in the keyboard keeps the placeholder {{ICON}} in the translated text", () => {
  expect(keyboard.t("voice_rewrite__rewrite_alert__hold_hint").split("{{ICON}}")).toHaveLength(2);
  expect(keyboard.t("common__done")).toBe("common__done");
});

test.each([
  [undefined, "en", ""],
  ["2 Set", "zh-TW", "2 Set"],
  ["input_method__display_variant__pinyin_qwerty", "de", "Pinyin - QWERTY"],
  ["input_method__display_variant__pinyin_qwerty", "zh-TW", "拼音 - 全鍵盤"],
])(
  "translates the keyboard layout name %s into the language %s as '%s'",
  async (label, language, text) => {
    await main.i18n.changeLanguage(language);
    expect(main.getInputMethodVariantLabel(label)).toBe(text);
  },
);

test.each([
  [undefined, "Audio service exception"],
  [0, "Audio service exception"],
  [-99999, "Audio service exception"],
  [-10001, "Audio service start failed (-10001)"],
  [-10100, "Audio service interrupted by other app"],
  [-20002, "microphone is resumed"],
  [-30002, "Microphone in use (-30002)"],
])("shows the recorder's error code %s as '%s'", (code, text) => {
  expect(keyboard.audioExceptionMessages(code)).toBe(text);
});
