import type { CompositionRules } from "./CompositionRules";

/** The digit on a phone keypad for each letter from "a" to "z". */
const KEYPAD_DIGITS = "22233344455566677778889999";
const ALPHABET = "abcdefghijklmnopqrstuvwxyz";

const getKeypadDigit = (letter: string) => KEYPAD_DIGITS.charAt(ALPHABET.indexOf(letter));

const getFirstLetterOnKey = (key: string) => ALPHABET.charAt(KEYPAD_DIGITS.indexOf(key)) || key;

/**
 * Separates a selected syllable from the keys after it. Users can also type a separator with the
 * key "1".
 */
export const SYLLABLE_SEPARATOR = "'";
const SEPARATOR_PATTERN = /[1']/;

export const removeSeparators = (typedText: string) => typedText.replace(/[1']/g, "");

/**
 * Returns whether `key` is a separator at the start of the text or after another separator. Such a
 * separator must not be sent to librime, because librime would begin an empty segment.
 */
export const isRedundantSeparator = (typedText: string, key: string) =>
  SEPARATOR_PATTERN.test(key) && (typedText === "" || SEPARATOR_PATTERN.test(typedText.slice(-1)));

const isLetterOnKey = (key: string, letter: string) =>
  letter === key || (letter !== "" && getKeypadDigit(letter) === key);

/** Replaces each typed digit with the letter that it stands for in the first candidate. */
function spellDigits(typedText: string, comment: string): string {
  const letters = [...comment];
  let spelledText = "";
  for (const key of typedText) {
    if (SEPARATOR_PATTERN.test(key)) {
      if (letters[0] === " ") letters.shift();
      spelledText += " ";
      continue;
    }
    if (letters[0] === " ") spelledText += letters.shift();
    // If the candidate doesn't cover a key, display the first letter on that key.
    spelledText += isLetterOnKey(key, letters[0] ?? "")
      ? letters.shift()
      : getFirstLetterOnKey(key);
  }
  return spelledText;
}

export const NINE_KEY_RULES: CompositionRules = {
  acceptsCharacter: (character, isComposing) =>
    /^[a-z2-9]$/.test(character) || (character === "1" && isComposing),
  toRimeKeys: (typedText) => typedText,
  formatPreedit: ({ typedText, comment }) => spellDigits(typedText, comment),
  showsTypedText: true,
  formatCandidate: (candidate) => candidate,
};

/**
 * Returns the next syllable whose spelling the user can choose: the first one that still contains a
 * digit.
 */
function findNextUnconfirmedSyllable(typedText: string): { offset: number; keys: string } | null {
  for (const { 0: keys, index } of typedText.matchAll(/[^1']+/g)) {
    if (/\d/.test(keys)) return { offset: index, keys };
  }
  return null;
}

/**
 * Returns the possible spellings of the next digits: whole syllables, the longest first, then
 * single letters.
 */
export function getSyllableChoices(typedText: string, syllables: string[]): string[] {
  const nextSyllable = findNextUnconfirmedSyllable(typedText);
  if (!nextSyllable) return [];
  const matchingSyllables = syllables
    .filter(
      (syllable) =>
        syllable.length <= nextSyllable.keys.length &&
        [...syllable].every((letter, index) =>
          isLetterOnKey(nextSyllable.keys.charAt(index), letter),
        ),
    )
    .sort((a, b) => b.length - a.length);
  // There are no matching letters if the user has already selected the first letter of the
  // syllable.
  const letters = [...ALPHABET].filter(
    (letter) =>
      getKeypadDigit(letter) === nextSyllable.keys.charAt(0) && !matchingSyllables.includes(letter),
  );
  return [...matchingSyllables, ...letters];
}

/** Replaces the next digits with the syllable that the user has selected. */
export function insertSyllable(typedText: string, syllable: string, syllables: string[]): string {
  const offset = findNextUnconfirmedSyllable(typedText)?.offset ?? 0;
  const remainingText = typedText.slice(offset + syllable.length);
  // Add a separator if the user has selected a whole syllable, not only its first letter, and more
  // digits follow. Otherwise, librime could combine them with the syllable.
  const needsSeparator = syllables.includes(syllable) && /^[^1']/.test(remainingText);
  return (
    typedText.slice(0, offset) +
    syllable +
    (needsSeparator ? SYLLABLE_SEPARATOR : "") +
    remainingText
  );
}

export function getConfirmedLetters(typedText: string): string {
  return removeSeparators(
    typedText.slice(0, findNextUnconfirmedSyllable(typedText)?.offset ?? typedText.length),
  );
}
