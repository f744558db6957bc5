import type { Writing } from "./Writing";

/** The keypad's digit for each letter from "a" to "z". */
const DIGITS = "22233344455566677778889999";
const LETTERS = "abcdefghijklmnopqrstuvwxyz";

const digitOf = (letter: string) => DIGITS.charAt(LETTERS.indexOf(letter));

const firstLetterOf = (key: string) => LETTERS.charAt(DIGITS.indexOf(key)) || key;

/** Ends a chosen syllable. The key for it is "1". */
export const CHOSEN_DIVIDER = "'";
const DIVIDERS = /[1']/;

export const withoutDividers = (typed: string) => typed.replace(/[1']/g, "");

/** librime would begin a part without letters. */
export const dividesNothing = (typed: string, key: string) =>
  DIVIDERS.test(key) && (typed === "" || DIVIDERS.test(typed.slice(-1)));

const fits = (typed: string, letter: string) =>
  letter === typed || (letter !== "" && digitOf(letter) === typed);

/** The letters that the digits stand for in the first candidate. */
function spell(typed: string, comment: string): string {
  const letters = [...comment];
  let shown = "";
  for (const key of typed) {
    if (DIVIDERS.test(key)) {
      if (letters[0] === " ") letters.shift();
      shown += " ";
      continue;
    }
    if (letters[0] === " ") shown += letters.shift();
    // What no candidate spells has the first letter of its key.
    shown += fits(key, letters[0] ?? "") ? letters.shift() : firstLetterOf(key);
  }
  return shown;
}

export const NINE_KEYS: Writing = {
  takes: (character, isComposing) =>
    /^[a-z2-9]$/.test(character) || (character === "1" && isComposing),
  toKeys: (typed) => typed,
  show: ({ typed, comment }) => spell(typed, comment),
  showsWhatWasTyped: true,
  toWord: (candidate) => candidate,
};

/** The syllable that is spelled next: the first one in which a digit stands. */
function nextSyllable(typed: string): { from: number; keys: string } | null {
  for (const { 0: keys, index } of typed.matchAll(/[^1']+/g)) {
    if (/\d/.test(keys)) return { from: index, keys };
  }
  return null;
}

/** What the next digits can spell: whole syllables, the longest first, then single letters. */
export function syllableChoices(typed: string, syllables: string[]): string[] {
  const next = nextSyllable(typed);
  if (!next) return [];
  const spelled = syllables
    .filter(
      (syllable) =>
        syllable.length <= next.keys.length &&
        [...syllable].every((letter, place) => fits(next.keys.charAt(place), letter)),
    )
    .sort((one, other) => other.length - one.length);
  // None for a letter that was chosen already.
  const letters = [...LETTERS].filter(
    (letter) => digitOf(letter) === next.keys.charAt(0) && !spelled.includes(letter),
  );
  return [...spelled, ...letters];
}

/** The choice in place of its digits. */
export function chooseSyllable(typed: string, choice: string, syllables: string[]): string {
  const from = nextSyllable(typed)?.from ?? 0;
  const rest = typed.slice(from + choice.length);
  // Or a whole syllable would join with the next digits to another one.
  const isWhole = syllables.includes(choice) && /^[^1']/.test(rest);
  return typed.slice(0, from) + choice + (isWhole ? CHOSEN_DIVIDER : "") + rest;
}

export function confirmedLetters(typed: string): string {
  return withoutDividers(typed.slice(0, nextSyllable(typed)?.from ?? typed.length));
}
