import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import keyboard from "./keyboard/en.json";
import main from "./main/en.json";

/** Looked up with a text of the caller's own for the case that no table has one. */
const WITHOUT_TEXT = [
  "home__voice_status__audio_close_delay__immediately",
  "logout__deactivate__error__submission_failed",
  "onboarding__dictate_step__sample_text",
  "onboarding__edit_selected_step__sample_text",
];

const KEY = /["'`]([a-z]+(?:_[a-z0-9]+)*(?:__[a-z0-9]+(?:_[a-z0-9]+)*)+)["'`]/g;

test("every key in the code has a text in the app that shows it", () => {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" }).filter(
    (file) => /\.tsx?$/.test(file) && !file.includes(".test."),
  );
  const missing = files.flatMap((file) => {
    const known = {
      ...(file.includes("apps/keyboard/") ? {} : main),
      ...(file.includes("apps/main/") ? {} : keyboard),
    };
    return [...readFileSync(`src/${file}`, "utf8").matchAll(KEY)]
      .map(([, key]) => key as string)
      .filter((key) => !(key in known) && !WITHOUT_TEXT.includes(key))
      .map((key) => `${file}: ${key}`);
  });
  expect(missing).toEqual([]);
});
