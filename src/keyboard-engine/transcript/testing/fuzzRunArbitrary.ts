import fc from "fast-check";
import type { FieldBehavior } from "../../../../phone/testing/FakeTextFieldWithIds";

// Typed and dictated words consist of different characters, so that one can't hide the loss of the
// other.
const SIMPLE_WORDS = {
  typedWords: ["und", "så", "ja", "x", "שלום"],
  dictatedWords: ["THE", "A", "FOX", "مرحبا"],
};
const COMPLEX_WORDS = {
  typedWords: [...SIMPLE_WORDS.typedWords, "cafe\u0301", "👩‍👩‍👧", "🇩🇪", "o\u0308l", "👍🏽"],
  dictatedWords: [
    ...SIMPLE_WORDS.dictatedWords,
    "E\u0301TE\u0301",
    "🦊",
    "👨‍🌾",
    "🇫🇷",
    "\u0301K",
    "\u200d🐈",
  ],
};
const SEPARATORS = [" ", " ", " ", " ", "", "\n", "\n\n"];
const MAX_ACTIONS = 20;

/** Actions of the simulated user. */
export type UserAction =
  | { kind: "dictate" | "rewrite"; text: string; speakingMs: number }
  | { kind: "undo" | "redo" }
  | { kind: "type"; text: string }
  /**
   * Composes a word on a typing page. If `isCancelled` is true, deletes the word before the page
   * closes.
   */
  | { kind: "compose"; keys: string; isCancelled: boolean }
  | { kind: "select"; from: number; to: number }
  | { kind: "changeInHost"; from: number; to: number; text: string }
  | { kind: "goTo"; field: number };

const createTextArbitrary = (words: readonly string[], maxLength: number) =>
  fc
    .array(fc.tuple(fc.constantFrom(...words), fc.constantFrom(...SEPARATORS)), {
      minLength: 1,
      maxLength,
    })
    .map((pairs) => pairs.flat().join(""));
/** Position in the text, in thousandths of its length. */
const positionArbitrary = fc.integer({ min: 0, max: 1000 });
const speakingMsArbitrary = fc.constantFrom(0, 300, 1500);

function createActionArbitrary({
  typedWords,
  dictatedWords,
}: typeof SIMPLE_WORDS): fc.Arbitrary<UserAction> {
  const dictatedTextArbitrary = fc.oneof(
    createTextArbitrary(dictatedWords, 4),
    createTextArbitrary(dictatedWords, 40),
    // Repeated words such as "no, no, no", which are hard to locate in a field.
    fc
      .tuple(fc.constantFrom(...dictatedWords), fc.integer({ min: 2, max: 6 }))
      .map(([word, count]) => `${word} `.repeat(count)),
  );
  const typedTextArbitrary = fc.constantFrom("", ...typedWords);
  const withWeight = (weight: number, arbitrary: fc.Arbitrary<UserAction>) => ({
    weight,
    arbitrary,
  });
  return fc.oneof(
    withWeight(
      4,
      fc.record({
        kind: fc.constant("dictate"),
        text: dictatedTextArbitrary,
        speakingMs: speakingMsArbitrary,
      }),
    ),
    withWeight(
      2,
      fc.record({
        kind: fc.constant("rewrite"),
        text: dictatedTextArbitrary,
        speakingMs: speakingMsArbitrary,
      }),
    ),
    withWeight(7, fc.constant({ kind: "undo" })),
    withWeight(4, fc.constant({ kind: "redo" })),
    withWeight(1, fc.record({ kind: fc.constant("type"), text: typedTextArbitrary })),
    withWeight(
      1,
      fc.record({
        kind: fc.constant("compose"),
        keys: fc.constantFrom("r", "rmf", "dkssud"),
        isCancelled: fc.boolean(),
      }),
    ),
    withWeight(
      5,
      positionArbitrary.map((position) => ({ kind: "select", from: position, to: position })),
    ),
    withWeight(
      2,
      fc.record({ kind: fc.constant("select"), from: positionArbitrary, to: positionArbitrary }),
    ),
    withWeight(
      1,
      fc.record({
        kind: fc.constant("changeInHost"),
        from: positionArbitrary,
        to: positionArbitrary,
        text: typedTextArbitrary,
      }),
    ),
    withWeight(1, fc.record({ kind: fc.constant("goTo"), field: fc.nat({ max: 2 }) })),
  );
}

const createRunArbitrary = (words: typeof SIMPLE_WORDS, ...textWindows: number[]) =>
  fc.record({
    textWindow: fc.constantFrom(...textWindows),
    reportDelay: fc.constantFrom(0, 0, 5, 40, 100, 150, 400, 600, 1000),
    behavior: fc.constantFrom<FieldBehavior>(
      "none",
      "none",
      "none",
      "capitals",
      "trims",
      "shortens",
    ),
    texts: fc.tuple(
      createTextArbitrary(words.typedWords, 60),
      createTextArbitrary(words.typedWords, 5),
      fc.constant(""),
    ),
    steps: fc.array(
      fc.tuple(fc.constantFrom(60, 60, 90, 150, 300, 1500), createActionArbitrary(words)),
      {
        minLength: 1,
        maxLength: MAX_ACTIONS,
        size: "max",
      },
    ),
  });

/**
 * Generates runs with simple and complex words. Complex words need a host app that reports at least
 * 30 code units of its text, because a single family emoji takes up almost 10.
 */
export const fuzzRunArbitrary = fc.oneof(
  createRunArbitrary(SIMPLE_WORDS, 10, 60),
  createRunArbitrary(COMPLEX_WORDS, 30, 60, 1000),
);

export type FuzzRun = typeof fuzzRunArbitrary extends fc.Arbitrary<infer Value> ? Value : never;
