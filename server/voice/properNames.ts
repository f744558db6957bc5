import { existsSync, readFileSync } from "node:fs";

const WORD_LIST_FILE = "/usr/share/dict/american-english";

/** Names that the word list also contains in lower case, as rare words such as "jack". */
const NAMES_LISTED_AS_WORDS = "Bobby Harry Jack Jimmy John Josh Mike Peter Sally Tom Tony".split(
  " ",
);

let properNames: Map<string, string> | undefined;

/**
 * Returns the correct spelling of a name ("Nora" for "nora"), or undefined if the word is not a
 * name.
 */
export function findProperName(word: string): string | undefined {
  properNames ??= loadProperNames();
  return properNames.get(word.toLowerCase());
}

/**
 * Loads names from the word list. A word counts as a name if the list contains it only with a
 * capital letter.
 */
function loadProperNames(): Map<string, string> {
  const words = existsSync(WORD_LIST_FILE) ? readFileSync(WORD_LIST_FILE, "utf8").split("\n") : [];
  const wordSet = new Set(words);
  // Skip words with one or two letters. They are mostly abbreviations, such as chemical symbols.
  const isName = (word: string) => /^[A-Z].{2}/.test(word) && !wordSet.has(word.toLowerCase());
  return new Map(
    [...words.filter(isName), ...NAMES_LISTED_AS_WORDS].map((word) => [word.toLowerCase(), word]),
  );
}
