import { existsSync, readFileSync } from "node:fs";

const WORD_LIST = "/usr/share/dict/american-english";

/** The list has these as everyday words too, but nobody says them. */
const RARE_WORDS = "Bobby Harry Jack Jimmy John Josh Mike Peter Sally Tom Tony".split(" ");

let names: Map<string, string> | undefined;

/** A name as it is written ("nora" is "Nora"); undefined for any other word. */
export function nameFor(word: string): string | undefined {
  names ??= readNames();
  return names.get(word.toLowerCase());
}

/** The words that hardly exist without a capital letter. */
function readNames(): Map<string, string> {
  const words = existsSync(WORD_LIST) ? readFileSync(WORD_LIST, "utf8").split("\n") : [];
  const known = new Set(words);
  // Shorter ones are chemical elements and the like.
  const isName = (word: string) => /^[A-Z].{2}/.test(word) && !known.has(word.toLowerCase());
  return new Map(
    [...words.filter(isName), ...RARE_WORDS].map((word) => [word.toLowerCase(), word]),
  );
}
