import { nameFor } from "./names";
import type { HeardWord } from "./recogniserMessages";
import { capitalised, findWords } from "./words";

/**
 * A silence of half a second ends a sentence. The recogniser gives the fringes
 * of a silence to the words around it.
 */
const SENTENCE_PAUSE = 0.35;

const FILLERS = ["uh", "um", "ah"];

const QUESTION =
  /^(?:(?:can|could|would|will|do|did|are|have) you|(?:do|did|can|could|should|shall|may) (?:i|we)|is (?:it|this|that|there)|are (?:we|they|there)|how (?:much|many|long|far|old|are|is|do|does|did|can|about)|what (?:time|is|are|was|do|does|did|about)|where (?:is|are|was|do|does|did|can)|when (?:is|are|was|do|does|did|can)|who (?:is|are|was)|why (?:is|are|was|do|does|did|don't|not)) /i;

const CAPITALS =
  /\b(?:i|i'm|i'll|i've|i'd|(?:mon|tues|wednes|thurs|fri|satur|sun)days?|january|february|april|june|july|august|september|october|november|december|english|german|french|spanish|japanese|chinese)\b/g;

/** These two are also a verb and a movement. */
const DOUBTFUL_MONTHS = /\b(?<=(?:in|of|since|until|last|next) )(?:march|may)\b/g;

/** The words as a person would write them. */
export function writeSentences(heard: HeardWord[], dictionary: string[] = []): string {
  const sentences: string[][] = [];
  let pause = Number.POSITIVE_INFINITY;
  for (const word of heard) {
    pause += word.pause;
    if (FILLERS.includes(word.text)) continue;
    if (pause >= SENTENCE_PAUSE) sentences.push([]);
    sentences.at(-1)?.push(word.text);
    pause = 0;
  }
  return sentences.map((words) => writeSentence(words.join(" "), dictionary)).join(" ");
}

function writeSentence(words: string, dictionary: string[]): string {
  let text = words
    .replace(/[a-z']+/g, (word) => nameFor(word) ?? word)
    .replace(CAPITALS, capitalised)
    .replace(DOUBTFUL_MONTHS, capitalised);
  for (const term of dictionary) {
    text = text.replace(findWords(term), () => term);
  }
  // A term keeps the letters it has in the dictionary, also at the start.
  const startsWithTerm = dictionary.some((term) => text.startsWith(term));
  return (startsWithTerm ? text : capitalised(text)) + (QUESTION.test(`${words} `) ? "?" : ".");
}

/** Whether the first word is written so in the middle of a sentence too. */
export function hasOwnCapital(text: string, dictionary: string[] = []): boolean {
  const [word = ""] = text.match(/^[\w'’]+/) ?? [];
  return (
    dictionary.some((term) => text.startsWith(term)) ||
    /^.+[A-Z]/.test(word) ||
    nameFor(word) === word ||
    word.toLowerCase().replace(CAPITALS, "") === ""
  );
}
