// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { AppName } from "../../phone/contract";
import { renderHook } from "../../phone/testing/renderHook";
import { TestPhone } from "../../phone/testing/TestPhone";
import type { Translations } from "./createLocaleFilesMap";

const loadModules = async () => ({
  ...(await import("./i18n")),
  ...(await import("./initI18n")),
  ...(await import("./interfaceLanguageChoice")),
  ...(await import("../locales/main/localeFilesMap")),
  ...(await import("../locales/keyboard/localeFilesMap")),
  eventBus: (await import("../foundation/darwinEventBusService")).darwinEventBusService,
  sharedStorageService: (await import("../foundation/storage/sharedStorageService"))
    .sharedStorageService,
});
type AppModules = Awaited<ReturnType<typeof loadModules>>;

/** Initializes the translations as an app does when it starts, but with only one German text. */
async function startI18n(app: AppName, modules: AppModules) {
  const germanTranslations: Translations = { messages__error__no_audio_file: "Keine Audiodatei" };
  const localeFiles =
    app === "main" ? modules.MAIN_LOCALE_FILES_MAP : modules.KEYBOARD_LOCALE_FILES_MAP;
  modules.initI18n({ ...localeFiles, de: () => germanTranslations }, app);
  expect(modules.t("messages__error__no_audio_file")).toBe("No audio file");
  await vi.waitFor(() => expect(modules.i18n.isInitialized).toBe(true));
  return modules.i18n.language;
}

const LANGUAGE_TAGS_KEY = "interfaceLanguageTags";

test.each([
  {
    description: "device language by default",
    storedTags: null,
    deviceLocales: ["de-AT"],
    mainAppLanguage: "de",
    finalTags: ["de"],
  },
  {
    description: "English if there is no device language",
    storedTags: null,
    deviceLocales: [],
    mainAppLanguage: "en",
    finalTags: ["en"],
  },
  {
    description: "the language selected by the user",
    storedTags: ["fr", "de"],
    deviceLocales: ["ja-JP"],
    mainAppLanguage: "fr",
    keyboardLanguage: "fr",
    finalTags: ["fr", "de"],
  },
  {
    description: "device language if the user chose it",
    storedTags: ["locale"],
    deviceLocales: ["ja-JP"],
    mainAppLanguage: "ja",
    finalTags: ["ja", "locale"],
  },
])(
  "sets the interface language of the main app and the keyboard at startup: $description",
  async (testCase) => {
    const phone = new TestPhone({ locales: testCase.deviceLocales });
    const [main, keyboard] = [
      await phone.loadInApp("main", loadModules),
      await phone.loadInApp("keyboard", loadModules),
    ];
    if (testCase.storedTags)
      await main.sharedStorageService.setItem(LANGUAGE_TAGS_KEY, testCase.storedTags);
    const tagsOnUpdate = new Promise((resolve) =>
      keyboard.eventBus.once("onInterfaceLanguageUpdate", () =>
        resolve(keyboard.sharedStorageService.getItem(LANGUAGE_TAGS_KEY)),
      ),
    );
    // Without a selected language, the keyboard starts in English, because the main app hasn't stored
    // the device's language yet.
    expect(await startI18n("keyboard", keyboard)).toBe(testCase.keyboardLanguage ?? "en");
    expect(await keyboard.getEffectiveInterfaceLocale()).toBe(testCase.mainAppLanguage);

    expect(await startI18n("main", main)).toBe(testCase.mainAppLanguage);
    expect(await tagsOnUpdate).toEqual(testCase.finalTags);
  },
);

test("the keyboard changes its interface language as soon as the user changes it in the main app", async () => {
  const phone = new TestPhone();
  const [main, keyboard] = [
    await phone.loadInApp("main", loadModules),
    await phone.loadInApp("keyboard", loadModules),
  ];
  await startI18n("main", main);
  await startI18n("keyboard", keyboard);
  keyboard.eventBus.addListener("onInterfaceLanguageUpdate", keyboard.syncInterfaceLanguageTag);
  const renderedHook = renderHook(() =>
    keyboard.useTranslation().t("messages__error__no_audio_file"),
  );

  await main.changeInterfaceLanguageTag("de");
  expect(main.t("messages__error__no_audio_file")).toBe("Keine Audiodatei");
  await vi.waitFor(() => expect(renderedHook.current).toBe("Keine Audiodatei"));
  await main.changeInterfaceLanguageTag("en-GB");
  await vi.waitFor(() => expect(renderedHook.current).toBe("No audio file"));
  expect(await main.getStorageInterfaceLanguageTags()).toEqual(["en-GB", "de", "en-US"]);
});

test("doesn't overwrite the user's language setting if reading it fails at startup", async () => {
  const phone = new TestPhone({ locales: ["de-DE"] });
  const [main, keyboard] = [
    await phone.loadInApp("main", loadModules),
    await phone.loadInApp("keyboard", loadModules),
  ];
  await main.sharedStorageService.setItem(LANGUAGE_TAGS_KEY, ["fr"]);
  for (const { sharedStorageService } of [main, keyboard]) {
    vi.spyOn(sharedStorageService, "getItem").mockRejectedValueOnce(
      new Error("The storage is busy."),
    );
  }
  expect(await startI18n("main", main)).toBe("de");
  expect(await startI18n("keyboard", keyboard)).toBe("en");
  // Writes finish in order, so after this one, all writes from the apps' startup have finished,
  // too.
  await main.sharedStorageService.setItem("keyboardDebugLog", "later");
  expect(await main.sharedStorageService.getItem(LANGUAGE_TAGS_KEY)).toEqual(["fr"]);
});

test("loads only the translation files for English and the selected interface language", async () => {
  const main = await new TestPhone().loadInApp("main", loadModules);
  await main.sharedStorageService.setItem(LANGUAGE_TAGS_KEY, ["de"]);
  const loadedTags = new Set<string>();
  const localeFiles = Object.entries(main.MAIN_LOCALE_FILES_MAP).map(([tag, loadFile]) => {
    return [tag, () => loadedTags.add(tag) && loadFile()];
  });
  main.initI18n(Object.fromEntries(localeFiles), "main");
  await vi.waitFor(() => expect(main.t("common__done")).toBe("Fertig"));
  expect([...loadedTags].sort()).toEqual(["de", "en"]);
  await main.changeInterfaceLanguageTag("ja");
  expect(main.t("common__done")).toBe("完了");
  expect([...loadedTags].sort()).toEqual(["de", "en", "ja"]);
});
