import type { Grammar } from "./recogniserMessages";
import { capitalise, createWordPattern } from "./words";

/** Words that a spoken instruction can insert, in addition to the words of the selected text. */
const INSERTABLE_WORDS =
  "one two three four five six seven eight nine ten eleven twelve fifteen twenty thirty forty fifty hundred monday tuesday wednesday thursday friday saturday sunday today tomorrow tonight yesterday morning afternoon evening noon night week weekend month year hour hours minute minutes day days early late later soon never always home office school station airport park hotel restaurant kitchen garden meeting lunch dinner breakfast party call letter message report car train bus bicycle taxi mother father brother sister friend friends teacher doctor boss milk bread butter eggs cheese coffee tea water juice wine beer apples bananas oranges tomatoes potatoes onions rice pasta sugar salt flour chocolate soap paper good great nice bad big small new old happy sorry quick slow red blue green white black".split(
    " ",
  );

const FILLER_WORDS = /\b(?:very|really|just|quite|actually|basically) /gi;

/**
 * The supported instructions: a pattern for the whole instruction, and a function that applies it
 * to the text. The function returns null if it can't change the text. `IT` also matches "this",
 * "that" and "the text".
 */
const INSTRUCTIONS: [RegExp, (text: string, ...words: string[]) => string | null][] = [
  [
    /^(?:make|turn|write) IT(?: in| into)?(?: all)? (?:upper ?case|capitals|capital letters)$/,
    (text) => text.toUpperCase(),
  ],
  [
    /^(?:make|turn|write) IT(?: in| into)?(?: all)? (?:lower ?case|small letters)$/,
    (text) => text.toLowerCase(),
  ],
  [/^(?:make IT shorter|shorten IT)$/, shortenText],
  [
    /^(?:replace (.+) with|change (.+) to) (.+)$/,
    (text, replacedText, changedText, replacement) =>
      replaceWords(text, replacedText || changedText, replacement),
  ],
  [/^(?:remove|delete) (.+)$/, removeWords],
  [/^add (.+?)(?: to (?:the |my )?(?:shopping )?list)?$/, addListEntry],
  [/^(?:turn|make) IT (?:into )?a list$/, convertToList],
];

const INSTRUCTION_PATTERNS = INSTRUCTIONS.map(([pattern, apply]) => {
  const source = pattern.source
    .replace("^", "^(?:please )?")
    .replace(/IT/g, "(?:it|this|that|the text)");
  return [new RegExp(source), apply] as const;
});

/**
 * Applies a spoken instruction to a text. Returns null if the instruction is unknown or can't be
 * applied to this text.
 */
export function rewriteText(words: string[], text: string): string | null {
  const instruction = words.join(" ");
  for (const [pattern, apply] of INSTRUCTION_PATTERNS) {
    const match = pattern.exec(instruction);
    if (!match) continue;
    const result = apply(text, ...match.slice(1).map((group) => group ?? ""));
    if (result !== null) return result;
  }
  return null;
}

/** Returns a grammar of the supported instructions, which can contain words of this text. */
export function createRewriteGrammar(text: string): Grammar {
  const textWords =
    text
      .toLowerCase()
      .match(/[a-z']+/g)
      ?.slice(0, MAX_GRAMMAR_WORDS) ?? [];
  const wordPairs = textWords.slice(1).map((word, index) => `${textWords[index]} ${word}`);
  return {
    it: ["it", "this", "that", "the text"],
    case: ["upper case", "capitals", "capital letters", "lower case", "small letters"],
    old: [...new Set([...textWords, ...wordPairs])],
    new: [...new Set([...INSERTABLE_WORDS, ...textWords])],
    some: ["<new>", "<new> <new>"],
    command: [
      "make <it> [ all ] <case>",
      "turn <it> into [ all ] <case>",
      "write <it> in [ all ] <case>",
      "make <it> shorter",
      "shorten <it>",
      "replace <old> with <some>",
      "change <old> to <some>",
      "remove <old>",
      "delete <old>",
      "add <some> [ to the [ shopping ] list ]",
      "turn <it> into a list",
      "make <it> a list",
    ],
    all: ["[ please ] <command>"],
  };
}

/**
 * Maximum number of words that the grammar takes from the text. More words would make recognition
 * slower and less accurate.
 */
const MAX_GRAMMAR_WORDS = 300;

function shortenText(text: string): string | null {
  const sentences = text.match(/[^.!?]+[.!?]*\s*/g) ?? [];
  if (sentences.length > 1) {
    return sentences
      .slice(0, Math.ceil(sentences.length / 2))
      .join("")
      .trimEnd();
  }
  const shorter = text.replace(FILLER_WORDS, "");
  return shorter === text ? null : shorter;
}

function replaceWords(text: string, replacedWords: string, replacement: string): string | null {
  const pattern = createWordPattern(replacedWords);
  if (!pattern.test(text)) return null;
  return text.replace(pattern, (foundWords) => {
    const isCapital = foundWords.charAt(0) !== foundWords.charAt(0).toLowerCase();
    return isCapital ? capitalise(replacement) : replacement;
  });
}

function removeWords(text: string, removedWords: string): string | null {
  const pattern = new RegExp(
    ` ${createWordPattern(removedWords).source}|${createWordPattern(removedWords).source} ?`,
    "gi",
  );
  return pattern.test(text) ? text.replace(pattern, "") : null;
}

/**
 * Matches the start of a list entry: indentation, bullet or number, and the first character of the
 * text.
 */
const LIST_ENTRY_START = /^(\s*)(?:([-*•])|(\d+)([.)]))(\s+)(\S)/;

function addListEntry(text: string, words: string): string | null {
  const lines = text.split("\n");
  const lastEntryIndex = lines.findLastIndex((line) => LIST_ENTRY_START.test(line));
  const [, indent, mark, number, end, gap, first] =
    LIST_ENTRY_START.exec(lines[lastEntryIndex] ?? "") ?? [];
  if (gap === undefined) return null;
  const entryText = first === first?.toLowerCase() ? words : capitalise(words);
  const entry = `${indent}${mark ?? `${Number(number) + 1}${end}`}${gap}${entryText}`;
  return lines.toSpliced(lastEntryIndex + 1, 0, entry).join("\n");
}

function convertToList(text: string): string {
  return text
    .replace(/[.!?]\s*$/, "")
    .split(/,|\band\b/)
    .map((entry) => entry.trim())
    .filter(Boolean)
    .map((entry) => `- ${entry}`)
    .join("\n");
}
