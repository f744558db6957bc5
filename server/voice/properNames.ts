import { existsSync, readFileSync } from "node:fs";

const WORD_LIST_FILE = "/usr/share/dict/american-english";

/** The list has these as everyday words too, but nobody says them. */
const NAMES_LISTED_AS_WORDS = "Bobby Harry Jack Jimmy John Josh Mike Peter Sally Tom Tony".split(
  " ",
);

let properNames: Map<string, string> | undefined;

/** A name as it is written ("nora" is "Nora"); undefined for any other word. */
export function findProperName(word: string): string | undefined {
  properNames ??= loadProperNames();
  return properNames.get(word.toLowerCase());
}

/** The words that hardly exist without a capital letter. */
function loadProperNames(): Map<string, string> {
  const words = existsSync(WORD_LIST_FILE) ? readFileSync(WORD_LIST_FILE, "utf8").split("\n") : [];
  const wordSet = new Set(words);
  // Shorter ones are chemical elements and the like.
  const isName = (word: string) => /^[A-Z].{2}/.test(word) && !wordSet.has(word.toLowerCase());
  return new Map(
    [...words.filter(isName), ...NAMES_LISTED_AS_WORDS].map((word) => [word.toLowerCase(), word]),
  );
}
