import fc from "fast-check";
import { splitGraphemes } from "unicode-segmenter/grapheme";
import { afterEach, expect, vi } from "vitest";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startKeyboard } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

const PAGES = [
  "de-DE:qwertz",
  "en-US:qwerty",
  "ja-JP:kana_12key_flick",
  "ko-KR:dubeolsik",
  "zh-CN:pinyin_9key",
  "zh-CN:pinyin_full",
];
/** The letters to compose stand here already: whoever taps behind them means another place. */
const TEXT = "a👍🏽nk がq\nㅂ x";

/** They write nothing of their own, and so nothing makes room for it. */
const QUIET = ["cursorRight", "rotateClockwise", "rotateCounterClockwise", "toggleCase"];

const characters = (text: string) => [...splitGraphemes(text)];

const step = fc.record({
  /** Into the text. */
  tap: fc.option(fc.record({ at: fc.nat(30), selected: fc.constantFrom(0, 0, 1, 2) }), { freq: 2 }),
  /** That is offered. */
  word: fc.option(fc.nat(30), { freq: 2 }),
  key: fc.nat(200),
  hold: fc.constantFrom(40, 40, 40, 350),
  rest: fc.constantFrom(200, 1500),
});

type Step = typeof step extends fc.Arbitrary<infer Value> ? Value : never;

fuzz("nothing changes but what stands at the caret", { all: 4000, share: 200 }, async () => {
  const openPage = await startKeyboard();
  return fc
    .asyncProperty(
      fc.constantFrom(...PAGES),
      fc.array(step, { maxLength: 20 }),
      fc.boolean(),
      async (id, steps, tellsText) => {
        // Nobody sees an emoji that an app keeps to itself: the arrow stops within it.
        const text = tellsText ? TEXT : TEXT.replace(/\p{Emoji_Presentation}+/u, "");
        const page = await openPage(`ime:${id}`, text, { composes: true });
        page.phone.settings.change({ textWindow: tellsText ? 1000 : 0 });
        try {
          for (const each of steps) await change(page, each);
        } finally {
          await page.close();
        }
      },
    )
    .afterEach(() => void vi.useRealTimers());
});

type Page = Awaited<ReturnType<Awaited<ReturnType<typeof startKeyboard>>>>;

async function change(page: Page, { tap, word, key, hold, rest }: Step): Promise<void> {
  const { field } = page;
  if (tap) {
    const all = characters(field.text);
    const first = tap.at % (all.length + 1);
    const placeOf = (count: number) => all.slice(0, count).join("").length;
    field.select(placeOf(first), placeOf(first + tap.selected));
    page.phone.field.hostDidChange();
    await page.pass(200);
  }
  const { text, start, end } = field;
  const { preedit } = page.composed().composition;
  const shown = word === null ? undefined : page.word(word);
  const cells = page.info().getCells();
  const { key: pressed, layout } = cells[key % cells.length] as (typeof cells)[number];
  const middle = { x: layout.x + layout.width / 2, y: layout.y + layout.height / 2 };
  await (shown ? page.press({ x: 40, y: 38 }, 0, shown.choose) : page.press(middle));
  await page.pass(hold);
  await page.lift();
  await page.pass(rest);

  // The last character may be deleted, or turned into another one.
  const before = characters(text.slice(0, start - preedit.length))
    .slice(0, -1)
    .join("");
  expect(field.text.slice(0, before.length)).toBe(before);
  expect(field.text.endsWith(text.slice(end))).toBe(true);
  if (start < end && !shown && QUIET.includes(pressed.type)) expect(field.text).toBe(text);
}
