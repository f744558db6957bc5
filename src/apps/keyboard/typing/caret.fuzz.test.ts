import fc from "fast-check";
import { splitGraphemes } from "unicode-segmenter/grapheme";
import { afterEach, expect, vi } from "vitest";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startKeyboard } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

const PAGE_IDS = [
  "de-DE:qwertz",
  "en-US:qwerty",
  "ja-JP:kana_12key_flick",
  "ko-KR:dubeolsik",
  "zh-CN:pinyin_9key",
  "zh-CN:pinyin_full",
];
/**
 * Initial text of the field. It contains letters that the test also types. The keyboard must not
 * mistake them for its composing text when the user taps after them.
 */
const INITIAL_TEXT = "a👍🏽nk がq\nㅂ x";

/** Types of keys that don't insert text, and therefore must not replace the selected text. */
const NON_INSERTING_KEYS = [
  "cursorRight",
  "rotateClockwise",
  "rotateCounterClockwise",
  "toggleCase",
];

const splitCharacters = (text: string) => [...splitGraphemes(text)];

const stepArbitrary = fc.record({
  /** Tap into the text before the key press, to move the caret or select characters. */
  caretTap: fc.option(
    fc.record({ characterIndex: fc.nat(30), selectedCount: fc.constantFrom(0, 0, 1, 2) }),
    { freq: 2 },
  ),
  /** Candidate that is tapped instead of a key, if any. */
  candidateIndex: fc.option(fc.nat(30), { freq: 2 }),
  keyIndex: fc.nat(200),
  holdMs: fc.constantFrom(40, 40, 40, 350),
  pauseMs: fc.constantFrom(200, 1500),
});

type Step = typeof stepArbitrary extends fc.Arbitrary<infer Value> ? Value : never;

fuzz(
  "pressing a key or tapping a candidate changes only the text at the caret",
  { fullRuns: 4000, quickRuns: 200 },
  async () => {
    const openPage = await startKeyboard();
    return fc
      .asyncProperty(
        fc.constantFrom(...PAGE_IDS),
        fc.array(stepArbitrary, { maxLength: 20 }),
        fc.boolean(),
        async (id, steps, isTextReported) => {
          // Remove the emoji if the host app doesn't report the text. The keyboard can't recognise
          // it then, and the arrow key may stop inside it.
          const text = isTextReported
            ? INITIAL_TEXT
            : INITIAL_TEXT.replace(/\p{Emoji_Presentation}+/u, "");
          const page = await openPage(`ime:${id}`, text, { hasEngine: true });
          page.phone.settings.update({ textWindow: isTextReported ? 1000 : 0 });
          try {
            for (const step of steps) await performStep(page, step);
          } finally {
            await page.closePage();
          }
        },
      )
      .afterEach(() => void vi.useRealTimers());
  },
);

type TypingPage = Awaited<ReturnType<Awaited<ReturnType<typeof startKeyboard>>>>;

async function performStep(
  page: TypingPage,
  { caretTap, candidateIndex, keyIndex, holdMs, pauseMs }: Step,
): Promise<void> {
  const { field } = page;
  if (caretTap) {
    const characters = splitCharacters(field.text);
    const startIndex = caretTap.characterIndex % (characters.length + 1);
    const getOffset = (count: number) => characters.slice(0, count).join("").length;
    field.select(getOffset(startIndex), getOffset(startIndex + caretTap.selectedCount));
    page.phone.hostField.onHostTextDidChange();
    await page.advanceTime(200);
  }
  const { text, selectionStart, selectionEnd } = field;
  const { preedit } = page.getEngineState().composition;
  const candidate = candidateIndex === null ? undefined : page.getCandidate(candidateIndex);
  const cells = page.getInfoState().getCells();
  const { key: pressedKey, layout } = cells[keyIndex % cells.length] as (typeof cells)[number];
  const center = { x: layout.x + layout.width / 2, y: layout.y + layout.height / 2 };
  await (candidate ? page.press({ x: 40, y: 38 }, 0, candidate.select) : page.press(center));
  await page.advanceTime(holdMs);
  await page.liftFinger();
  await page.advanceTime(pauseMs);

  // Exclude the last character before the caret, because the key may have deleted or replaced it.
  const unchangedTextBefore = splitCharacters(text.slice(0, selectionStart - preedit.length))
    .slice(0, -1)
    .join("");
  expect(field.text.slice(0, unchangedTextBefore.length)).toBe(unchangedTextBefore);
  expect(field.text.endsWith(text.slice(selectionEnd))).toBe(true);
  if (selectionStart < selectionEnd && !candidate && NON_INSERTING_KEYS.includes(pressedKey.type))
    expect(field.text).toBe(text);
}
