import { afterEach, expect, it, vi } from "vitest";
import {
  advanceTime,
  openTypingPage,
} from "../../../keyboard-engine/composition/testing/openTypingPage";

afterEach(() => vi.useRealTimers());

it("the engine stress test types all of its 1,000 words into the text field", async () => {
  const page = await openTypingPage("en-US:qwerty");
  const { runEngineStressTest } = await page.phone.loadInApp(
    "keyboard",
    () => import("./runEngineStressTest"),
  );
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let isDone = false;
  runEngineStressTest().then(() => {
    isDone = true;
  });
  while (!isDone) await advanceTime(5);
  const words = "you good thing world middle country person public will can ";
  expect(page.field.text).toBe(words.repeat(100));
});
