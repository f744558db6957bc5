import { readFileSync } from "node:fs";
import type { DictionaryRow, RimeSchema } from "./RimeSchema";
import { ENGLISH_WORD_FREQUENCIES_FILE, ENGLISH_WORDS_FILE } from "./sources";

const MAX_WORDS = 30_000;
const MAX_WORDS_PER_PREFIX = 48;

/**
 * Contractions, most frequent first. The word counts contain only their parts, such as "don" and
 * "t".
 */
const CONTRACTIONS =
  "I'm don't it's that's you're can't I'll let's he's what's didn't we're I've there's she's won't they're I'd we'll you'll isn't doesn't you've wasn't here's wouldn't couldn't haven't we've where's who's aren't he'll how's you'd he'd they'll she'll shouldn't weren't hasn't they've it'll hadn't we'd she'd they'd".split(
    " ",
  );
const MAX_CONTRACTION_FREQUENCY = 340_000;

/**
 * Parts of contractions that are never suggested. Some are also words, such as "don", but hardly
 * any user writes them.
 */
const CONTRACTION_PARTS = new Set(["don", "haven", "ll", "re", "ve"]);
/**
 * Offensive words. They are never suggested, because users don't want to see them while typing
 * something else.
 */
const OFFENSIVE_WORDS =
  /fuck|shit|cunt|bitch|whore|slut|nigg|fag|^(ass(es|holes?)?|bastards?|cocks?|dicks?|piss(ed|ing)?|pussy|pussies|tits?|cum|cums|twats?|wank\w*|dykes?|retards?|spics?|chinks?|kikes?|damn\w*|goddamn\w*|crap\w*)$/i;

export const ENGLISH_SCHEMA: RimeSchema = {
  id: "en_US_qwerty",
  translator: "table",
  speller: { alphabet: "abcdefghijklmnopqrstuvwxyz" },
  translation: { enable_completion: false, enable_sentence: false },
  createRows: () => createPrefixRows(readWords()),
  probe: ["hel", "help"],
};

interface CountedWord {
  text: string;
  code: string;
  count: number;
}

function readWords(): CountedWord[] {
  const counts = new Map<string, number>();
  const wordCounts: { word: string; count: number }[] = JSON.parse(
    readFileSync(ENGLISH_WORD_FREQUENCIES_FILE, "utf8"),
  );
  for (const { word, count } of wordCounts) {
    const code = word.toLowerCase();
    counts.set(code, (counts.get(code) ?? 0) + count);
  }
  const spellings = new Map<string, string>();
  for (const text of readFileSync(ENGLISH_WORDS_FILE, "utf8").split("\n")) {
    const code = text.toLowerCase();
    const isWord = /^[a-z]{2,}$/.test(code) || text === "a" || text === "I";
    // If a word has two spellings, such as "may" and "May", prefer the one in lower case.
    if (isWord && !CONTRACTION_PARTS.has(code) && (text === code || !spellings.has(code))) {
      spellings.set(code, text);
    }
  }
  const words = [...spellings].map(([code, text]) => ({
    text,
    code,
    count: counts.get(code) ?? 0,
  }));
  const contractions = CONTRACTIONS.map((text, index) => ({
    text,
    code: text.toLowerCase().replace("'", ""),
    count: MAX_CONTRACTION_FREQUENCY / (index + 1),
  }));
  return [...words, ...contractions]
    .filter(({ text }) => !OFFENSIVE_WORDS.test(text))
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_WORDS);
}

/**
 * Returns the most frequent words for each prefix. librime's own completion would sort them
 * alphabetically.
 */
function createPrefixRows(words: CountedWord[]): DictionaryRow[] {
  const rowsByPrefix = new Map<string, DictionaryRow[]>();
  for (const { text, code, count } of words) {
    for (let length = 1; length <= code.length; length++) {
      const prefix = code.slice(0, length);
      const rows = rowsByPrefix.get(prefix) ?? [];
      if (rows.length === 0) rowsByPrefix.set(prefix, rows);
      if (rows.length < MAX_WORDS_PER_PREFIX) rows.push([text, prefix, count]);
    }
  }
  return [...rowsByPrefix.values()].flat();
}
