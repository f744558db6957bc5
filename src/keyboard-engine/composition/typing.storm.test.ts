import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import { storm } from "../../../phone/testing/storm";
import { openTypingPage, pass } from "./testing/openTypingPage";

/** How long one answer in ten takes, and a quick thumb from key to key. */
const SLOW_ANSWER = 80;
const KEY_INTERVAL = 12;

afterEach(() => vi.useRealTimers());

/** A phone whose engine takes as long over its answers as the test says. */
function slowPhone(delayOf: () => number): TestPhone {
  const phone = new TestPhone({ reportDelay: 30 });
  const connect = phone.computer.connect.bind(phone.computer);
  phone.computer.connect = (app, emit) => {
    const modules = connect(app, emit);
    const call = modules.call.bind(modules);
    modules.call = async (module, operation, args) => {
      const answer = await call(module, operation, args);
      const delay = module === "RimeEngineModule" ? delayOf() : 0;
      if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
      return answer;
    };
    return modules;
  };
  return phone;
}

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
      const phone = slowPhone(() => (isSlow ? SLOW_ANSWER : 0));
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
