import { afterEach, expect, it, vi } from "vitest";
import { openTypingPage, pass } from "../../../keyboard-engine/composition/testing/openTypingPage";

afterEach(() => vi.useRealTimers());

it("composes a thousand words, and every one is there", async () => {
  const page = await openTypingPage("en-US:qwerty");
  const { stressEngine } = await page.phone.run("keyboard", () => import("./stressEngine"));
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let isDone = false;
  stressEngine().then(() => {
    isDone = true;
  });
  while (!isDone) await pass(5);
  const words = "you good thing world middle country person public will can ";
  expect(page.field.text).toBe(words.repeat(100));
});
