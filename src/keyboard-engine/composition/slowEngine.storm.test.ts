import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { storm } from "../../../phone/testing/storm";
import { openTypingPage, pass } from "./testing/openTypingPage";
import { phoneWithEngine } from "./testing/phoneWithEngine";

/** How long one answer in ten takes, and a quick thumb from key to key. */
const SLOW_ANSWER = 80;
const KEY_INTERVAL = 12;

afterEach(() => vi.useRealTimers());

const keys = (letters: string) =>
  fc.array(
    fc.record({
      key: fc.oneof(
        { weight: 12, arbitrary: fc.constantFrom(...letters) },
        { weight: 3, arbitrary: fc.constant("␣") },
        { weight: 2, arbitrary: fc.constant("⌫") },
        { weight: 1, arbitrary: fc.constantFrom("⏎", ".") },
      ),
      isSlow: fc.nat(9).map((one) => one === 0),
    }),
    { maxLength: 150, size: "max" },
  );

/** What a typewriter with a correction key makes of the keys. */
const plainText = (typed: string[]): string =>
  typed.reduce(
    (text, key) => (key === "⌫" ? text.slice(0, -1) : text + (PLAIN_KEYS[key] ?? key)),
    "",
  );
const PLAIN_KEYS: Record<string, string> = { "␣": " ", "⏎": "\n" };

for (const [id, letters] of [
  ["en-US:qwerty", "etaoinshrdluTHE"],
  ["zh-CN:pinyin_full", "nihaomazhongguoshide"],
] as const) {
  storm(
    `${id}: the text is what was touched, however slow the engine`,
    { all: 100, share: 8 },
    async () => {
      let isSlow = false;
      const phone = phoneWithEngine(
        async (_, ask) => {
          const answer = await ask();
          if (isSlow) await new Promise((resolve) => setTimeout(resolve, SLOW_ANSWER));
          return answer;
        },
        { reportDelay: 30 },
      );
      const page = await openTypingPage(id, phone);
      vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
      return fc.asyncProperty(keys(letters), async (touches) => {
        const write = async (interval: number) => {
          const field = await page.openField();
          let left = touches.length;
          const end = () => left--;
          for (const touch of touches) {
            isSlow = interval > 0 && touch.isSlow;
            page.type(touch.key).then(end);
            await pass(interval);
          }
          isSlow = false;
          while (left > 0) await pass(SLOW_ANSWER);
          return field.text;
        };
        const quick = await write(KEY_INTERVAL);
        expect(quick).toBe(await write(0));
        if (id === "en-US:qwerty") expect(quick).toBe(plainText(touches.map(({ key }) => key)));
      });
    },
  );
}
