import { existsSync, readFileSync } from "node:fs";

const WORD_LIST_FILE = "/usr/share/dict/american-english";

/** Names that the word list also contains as ordinary words, which are rarely used. */
const NAMES_LISTED_AS_WORDS = "Bobby Harry Jack Jimmy John Josh Mike Peter Sally Tom Tony".split(
  " ",
);

let properNames: Map<string, string> | undefined;

/** Returns a name with its capitals ("Nora" for "nora"), or undefined for any other word. */
export function findProperName(word: string): string | undefined {
  properNames ??= loadProperNames();
  return properNames.get(word.toLowerCase());
}

/** Reads the words that are in the list only with a capital letter. */
function loadProperNames(): Map<string, string> {
  const words = existsSync(WORD_LIST_FILE) ? readFileSync(WORD_LIST_FILE, "utf8").split("\n") : [];
  const wordSet = new Set(words);
  // Shorter words are mostly abbreviations, such as the symbols of chemical elements.
  const isName = (word: string) => /^[A-Z].{2}/.test(word) && !wordSet.has(word.toLowerCase());
  return new Map(
    [...words.filter(isName), ...NAMES_LISTED_AS_WORDS].map((word) => [word.toLowerCase(), word]),
  );
}
