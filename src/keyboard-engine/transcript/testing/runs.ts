import fc from "fast-check";
import type { Habit } from "../../../../phone/testing/FakeTextFieldWithIds";

// The person's characters differ from the dictated ones, so that a lost one is found out.
const LETTERS = { written: ["und", "så", "ja", "x", "שלום"], spoken: ["THE", "A", "FOX", "مرحبا"] };
const CHARACTERS = {
  written: [...LETTERS.written, "cafe\u0301", "👩‍👩‍👧", "🇩🇪", "o\u0308l", "👍🏽"],
  spoken: [...LETTERS.spoken, "E\u0301TE\u0301", "🦊", "👨‍🌾", "🇫🇷", "\u0301K", "\u200d🐈"],
};
const GAPS = [" ", " ", " ", " ", "", "\n", "\n\n"];
const STEPS = 20;

/** What somebody does who dictates and changes their mind. */
export type Act =
  | { does: "dictate" | "rewrite"; text: string; speaks: number }
  | { does: "undo" | "redo" }
  | { does: "type"; text: string }
  /** On a page that composes; the word stays as it is, or goes before that page does. */
  | { does: "compose"; keys: string; isTakenBack: boolean }
  | { does: "select"; from: number; to: number }
  | { does: "changeInHost"; from: number; to: number; text: string }
  | { does: "goTo"; field: number };

const words = (from: readonly string[], maxLength: number) =>
  fc
    .array(fc.tuple(fc.constantFrom(...from), fc.constantFrom(...GAPS)), {
      minLength: 1,
      maxLength,
    })
    .map((pairs) => pairs.flat().join(""));
/** In thousandths of whatever text there is. */
const place = fc.integer({ min: 0, max: 1000 });
const speaks = fc.constantFrom(0, 300, 1500);

function actsWith({ written, spoken }: typeof LETTERS): fc.Arbitrary<Act> {
  const text = fc.oneof(
    words(spoken, 4),
    words(spoken, 40),
    // "No, no, no" makes it hard to tell one place from another.
    fc
      .tuple(fc.constantFrom(...spoken), fc.integer({ min: 2, max: 6 }))
      .map(([word, times]) => `${word} `.repeat(times)),
  );
  const typed = fc.constantFrom("", ...written);
  const often = (weight: number, arbitrary: fc.Arbitrary<Act>) => ({ weight, arbitrary });
  return fc.oneof(
    often(4, fc.record({ does: fc.constant("dictate"), text, speaks })),
    often(2, fc.record({ does: fc.constant("rewrite"), text, speaks })),
    often(7, fc.constant({ does: "undo" })),
    often(4, fc.constant({ does: "redo" })),
    often(1, fc.record({ does: fc.constant("type"), text: typed })),
    often(
      1,
      fc.record({
        does: fc.constant("compose"),
        keys: fc.constantFrom("r", "rmf", "dkssud"),
        isTakenBack: fc.boolean(),
      }),
    ),
    often(
      5,
      place.map((at) => ({ does: "select", from: at, to: at })),
    ),
    often(2, fc.record({ does: fc.constant("select"), from: place, to: place })),
    often(1, fc.record({ does: fc.constant("changeInHost"), from: place, to: place, text: typed })),
    often(1, fc.record({ does: fc.constant("goTo"), field: fc.nat({ max: 2 }) })),
  );
}

const runsWith = (characters: typeof LETTERS, ...windows: number[]) =>
  fc.record({
    textWindow: fc.constantFrom(...windows),
    reportDelay: fc.constantFrom(0, 0, 5, 40, 100, 150, 400, 600, 1000),
    habit: fc.constantFrom<Habit>("none", "none", "none", "capitals", "trims", "shortens"),
    texts: fc.tuple(words(characters.written, 60), words(characters.written, 5), fc.constant("")),
    steps: fc.array(fc.tuple(fc.constantFrom(60, 60, 90, 150, 300, 1500), actsWith(characters)), {
      minLength: 1,
      maxLength: STEPS,
      size: "max",
    }),
  });

/** In a window of ten units a family of emoji leaves room for nothing beside it. */
export const runs = fc.oneof(runsWith(LETTERS, 10, 60), runsWith(CHARACTERS, 30, 60, 1000));

export type Run = typeof runs extends fc.Arbitrary<infer Each> ? Each : never;
