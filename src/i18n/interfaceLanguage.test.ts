// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { AppName } from "../../phone/contract";
import { TestPhone } from "../../phone/testing/phone";
import { renderHook } from "../../phone/testing/renderHook";
import type { StringCatalogue } from "./loadersByTag";

const load = async () => ({
  ...(await import("./i18n")),
  ...(await import("./initI18n")),
  ...(await import("./interfaceLanguageChoice")),
  ...(await import("../locales/main/localeFilesMap")),
  ...(await import("../locales/keyboard/localeFilesMap")),
  bus: (await import("../foundation/darwinEventBusService")).darwinEventBusService,
  shared: (await import("../foundation/storage/sharedStorageService")).sharedStorageService,
});
type Runtime = Awaited<ReturnType<typeof load>>;

/** Starts the texts as the app's entry does, with a German table of the test's own. */
async function start(app: AppName, runtime: Runtime) {
  const german: StringCatalogue = { messages__error__no_audio_file: "Keine Audiodatei" };
  const files = app === "main" ? runtime.MAIN_LOCALE_FILES_MAP : runtime.KEYBOARD_LOCALE_FILES_MAP;
  runtime.initI18n({ ...files, de: () => german }, app);
  expect(runtime.t("messages__error__no_audio_file")).toBe("No audio file");
  await vi.waitFor(() => expect(runtime.i18n.isInitialized).toBe(true));
  return runtime.i18n.language;
}

const KEY = "interfaceLanguageTags";

test.each([
  { name: "a new phone", stored: null, phone: ["de-AT"], main: "de", after: ["de"] },
  { name: "no language at all", stored: null, phone: [], main: "en", after: ["en"] },
  {
    name: "a choice",
    stored: ["fr", "de"],
    phone: ["ja-JP"],
    main: "fr",
    keyboard: "fr",
    after: ["fr", "de"],
  },
  {
    name: "the phone's language chosen",
    stored: ["locale"],
    phone: ["ja-JP"],
    main: "ja",
    after: ["ja", "locale"],
  },
])("with $name the main app decides and the keyboard reads", async (each) => {
  const phone = new TestPhone({ locales: each.phone });
  const [main, keyboard] = [await phone.run("main", load), await phone.run("keyboard", load)];
  if (each.stored) await main.shared.setItem(KEY, each.stored);
  const announced = new Promise((resolve) =>
    keyboard.bus.once("onInterfaceLanguageUpdate", () => resolve(keyboard.shared.getItem(KEY))),
  );
  // Nobody has told the keyboard the phone's language yet.
  expect(await start("keyboard", keyboard)).toBe(each.keyboard ?? "en");
  expect(await keyboard.getEffectiveInterfaceLocale()).toBe(each.main);

  expect(await start("main", main)).toBe(each.main);
  expect(await announced).toEqual(each.after);
});

test("the language chosen in the main app changes the keyboard while it is shown", async () => {
  const phone = new TestPhone();
  const [main, keyboard] = [await phone.run("main", load), await phone.run("keyboard", load)];
  await start("main", main);
  await start("keyboard", keyboard);
  keyboard.bus.addListener("onInterfaceLanguageUpdate", keyboard.syncInterfaceLanguageTag);
  const shown = renderHook(() => keyboard.useTranslation().t("messages__error__no_audio_file"));

  await main.changeInterfaceLanguageTag("de");
  expect(main.t("messages__error__no_audio_file")).toBe("Keine Audiodatei");
  await vi.waitFor(() => expect(shown.current).toBe("Keine Audiodatei"));
  await main.changeInterfaceLanguageTag("en-GB");
  await vi.waitFor(() => expect(shown.current).toBe("No audio file"));
  expect(await main.getStorageInterfaceLanguageTags()).toEqual(["en-GB", "de", "en-US"]);
});

test("an unreadable choice is not written over, and the apps still have a language", async () => {
  const phone = new TestPhone({ locales: ["de-DE"] });
  const [main, keyboard] = [await phone.run("main", load), await phone.run("keyboard", load)];
  await main.shared.setItem(KEY, ["fr"]);
  for (const { shared } of [main, keyboard]) {
    vi.spyOn(shared, "getItem").mockRejectedValueOnce(new Error("The storage is busy."));
  }
  expect(await start("main", main)).toBe("de");
  expect(await start("keyboard", keyboard)).toBe("en");
  // Whatever the start still had to write has come before this.
  await main.shared.setItem("keyboardDebugLog", "later");
  expect(await main.shared.getItem(KEY)).toEqual(["fr"]);
});

test("loads English and the chosen language, and another one when the user selects it", async () => {
  const main = await new TestPhone().run("main", load);
  await main.shared.setItem(KEY, ["de"]);
  const loaded = new Set<string>();
  const files = Object.entries(main.MAIN_LOCALE_FILES_MAP).map(([tag, loadTable]) => {
    return [tag, () => loaded.add(tag) && loadTable()];
  });
  main.initI18n(Object.fromEntries(files), "main");
  await vi.waitFor(() => expect(main.t("common__done")).toBe("Fertig"));
  expect([...loaded].sort()).toEqual(["de", "en"]);
  await main.changeInterfaceLanguageTag("ja");
  expect(main.t("common__done")).toBe("完了");
  expect([...loaded].sort()).toEqual(["de", "en", "ja"]);
});
