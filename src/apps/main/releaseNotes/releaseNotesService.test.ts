import { expect, test, vi } from "vitest";
import { createKeyboardEntry } from "../../../../phone/process/createKeyboardSettings";
import { TestPhone } from "../../../../phone/testing/TestPhone";

const load = async () => ({
  ...(await import("./releaseNotesService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../input-methods/settings/keyboardSettingsService")),
});

const GERMAN = createKeyboardEntry("de-DE:qwertz");
const JAPANESE = createKeyboardEntry("ja-JP:kana_12key_flick");

test.each([
  ["1.10.0", "shown to all users", ["en-US"], [], [GERMAN], true],
  [
    "1.6.0",
    "hidden from users who use only English and German",
    ["en-US", "de-DE"],
    ["de"],
    [GERMAN],
    false,
  ],
  ["1.6.0", "shown to users who use the app in Japanese", ["en-US"], ["ja", "en"], [GERMAN], true],
  [
    "1.6.0",
    "hidden from users who have switched the app from Japanese to English",
    ["en-US"],
    ["en", "ja"],
    [GERMAN],
    false,
  ],
  ["1.6.0", "shown to users with a Japanese keyboard", ["en-US"], [], [GERMAN, JAPANESE], true],
  [
    "1.6.0",
    "shown to users with Japanese as a system language",
    ["en-US", "ja-JP"],
    ["en"],
    [GERMAN],
    true,
  ],
])(
  "the release notes of version %s are %s",
  async (version, _, locales, interfaceLanguageTags, enabled_keyboards, shouldShow) => {
    const phone = new TestPhone({ locales });
    const app = await phone.loadInApp("main", load);
    await app.sharedStorageService.set({
      interfaceLanguageTags,
      "clientSettings.keyboard_settings": { enabled_keyboards },
    });
    expect(await app.releaseNotesService.shouldShowForVersion(version)).toBe(shouldShow);
  },
);

test("falls back to the system language to detect Japanese users if the keyboard settings can't be read", async () => {
  const phone = new TestPhone({ locales: ["ja-JP"] });
  const { releaseNotesService, keyboardSettingsService, sharedStorageService } =
    await phone.loadInApp("main", load);
  await sharedStorageService.setItem("interfaceLanguageTags", ["en"]);
  vi.spyOn(keyboardSettingsService, "getLatestSnapshot").mockRejectedValue(new Error("No disk."));
  expect(await releaseNotesService.shouldShowForVersion("1.6.0")).toBe(true);
});
