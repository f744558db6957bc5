import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import keyboardTexts from "./keyboard/en.json";
import mainAppTexts from "./main/en.json";

/** Keys that aren't in any translation file, because the code provides a default text for them. */
const KEYS_WITH_DEFAULT_TEXT = [
  "home__voice_status__audio_close_delay__immediately",
  "logout__deactivate__error__submission_failed",
  "onboarding__dictate_step__sample_text",
  "onboarding__edit_selected_step__sample_text",
];

const TRANSLATION_KEY = /["'`]([a-z]+(?:_[a-z0-9]+)*(?:__[a-z0-9]+(?:_[a-z0-9]+)*)+)["'`]/g;

test("every translation key used in an app's code exists in that app's translation files", () => {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" }).filter(
    (file) => /\.tsx?$/.test(file) && !file.includes(".test."),
  );
  const missingKeys = files.flatMap((file) => {
    const availableTexts = {
      ...(file.includes("apps/keyboard/") ? {} : mainAppTexts),
      ...(file.includes("apps/main/") ? {} : keyboardTexts),
    };
    return [...readFileSync(`src/${file}`, "utf8").matchAll(TRANSLATION_KEY)]
      .map(([, key]) => key as string)
      .filter((key) => !(key in availableTexts) && !KEYS_WITH_DEFAULT_TEXT.includes(key))
      .map((key) => `${file}: ${key}`);
  });
  expect(missingKeys).toEqual([]);
});
