import { findProperName } from "./properNames";
import type { RecognisedWord } from "./recogniserMessages";
import { capitalise, createWordPattern } from "./words";

/**
 * A pause of half a second ends a sentence. This threshold is shorter, because the recogniser
 * counts the edges of a pause as part of the neighbouring words.
 */
const MIN_SENTENCE_PAUSE_SECONDS = 0.35;

const FILLER_WORDS = ["uh", "um", "ah"];

const QUESTION_PATTERN =
  /^(?:(?:can|could|would|will|do|did|are|have) you|(?:do|did|can|could|should|shall|may) (?:i|we)|is (?:it|this|that|there)|are (?:we|they|there)|how (?:much|many|long|far|old|are|is|do|does|did|can|about)|what (?:time|is|are|was|do|does|did|about)|where (?:is|are|was|do|does|did|can)|when (?:is|are|was|do|does|did|can)|who (?:is|are|was)|why (?:is|are|was|do|does|did|don't|not)) /i;

const CAPITALISED_WORDS =
  /\b(?:i|i'm|i'll|i've|i'd|(?:mon|tues|wednes|thurs|fri|satur|sun)days?|january|february|april|june|july|august|september|october|november|december|english|german|french|spanish|japanese|chinese)\b/g;

/**
 * "March" and "May" can also be verbs, so they are capitalised only after words such as "in" and
 * "since".
 */
const AMBIGUOUS_MONTHS = /\b(?<=(?:in|of|since|until|last|next) )(?:march|may)\b/g;

/** Formats recognised words as sentences, with capitals and punctuation marks. */
export function formatSentences(
  recognisedWords: RecognisedWord[],
  dictionary: string[] = [],
): string {
  const sentences: string[][] = [];
  let pause = Number.POSITIVE_INFINITY;
  for (const word of recognisedWords) {
    pause += word.pause;
    if (FILLER_WORDS.includes(word.text)) continue;
    if (pause >= MIN_SENTENCE_PAUSE_SECONDS) sentences.push([]);
    sentences.at(-1)?.push(word.text);
    pause = 0;
  }
  return sentences.map((words) => formatSentence(words.join(" "), dictionary)).join(" ");
}

function formatSentence(words: string, dictionary: string[]): string {
  let text = words
    .replace(/[a-z']+/g, (word) => findProperName(word) ?? word)
    .replace(CAPITALISED_WORDS, capitalise)
    .replace(AMBIGUOUS_MONTHS, capitalise);
  for (const term of dictionary) {
    text = text.replace(createWordPattern(term), () => term);
  }
  // A dictionary word such as "iPhone" keeps its spelling, even at the start of a sentence.
  return (
    (startsWithTerm(text, dictionary) ? text : capitalise(text)) +
    (QUESTION_PATTERN.test(`${words} `) ? "?" : ".")
  );
}

/** Returns whether the text starts with a dictionary word, and not only with its letters. */
const startsWithTerm = (text: string, dictionary: string[]) =>
  dictionary.some((term) => text.startsWith(term) && !/^[\w']/.test(text.slice(term.length)));

/**
 * Returns whether the first word is capitalised even in the middle of a sentence, such as "I" or a
 * name.
 */
export function isAlwaysCapitalised(text: string, dictionary: string[] = []): boolean {
  const [word = ""] = text.match(/^[\w'’]+/) ?? [];
  return (
    startsWithTerm(text, dictionary) ||
    /^.+[A-Z]/.test(word) ||
    findProperName(word) === word ||
    word.toLowerCase().replace(CAPITALISED_WORDS, "") === ""
  );
}
