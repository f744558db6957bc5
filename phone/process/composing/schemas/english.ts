import { readFileSync } from "node:fs";
import type { DictionaryRow, Schema } from "./Schema";
import { ENGLISH_COUNTS, ENGLISH_WORDS } from "./sources";

const WORDS = 30_000;
const WORDS_FOR_A_BEGINNING = 48;

/** The most frequent first: the counts know only their halves. */
const CONTRACTIONS =
  "I'm don't it's that's you're can't I'll let's he's what's didn't we're I've there's she's won't they're I'd we'll you'll isn't doesn't you've wasn't here's wouldn't couldn't haven't we've where's who's aren't he'll how's you'd he'd they'll she'll shouldn't weren't hasn't they've it'll hadn't we'd she'd they'd".split(
    " ",
  );
const MOST_FREQUENT_CONTRACTION = 340_000;

/** The halves, also where they are words of their own that hardly anybody writes. */
const HALVES = new Set(["don", "haven", "ll", "re", "ve"]);
/** Nobody wants to be offered these while writing something else. */
const COARSE =
  /fuck|shit|cunt|bitch|whore|slut|nigg|fag|^(ass(es|holes?)?|bastards?|cocks?|dicks?|piss(ed|ing)?|pussy|pussies|tits?|cum|cums|twats?|wank\w*|dykes?|retards?|spics?|chinks?|kikes?|damn\w*|goddamn\w*|crap\w*)$/i;

export const ENGLISH: Schema = {
  id: "en_US_qwerty",
  translator: "table",
  speller: { alphabet: "abcdefghijklmnopqrstuvwxyz" },
  translation: { enable_completion: false, enable_sentence: false },
  rows: () => rowsByBeginning(readWords()),
  probe: ["hel", "help"],
};

interface Word {
  text: string;
  code: string;
  count: number;
}

function readWords(): Word[] {
  const counts = new Map<string, number>();
  const counted: { word: string; count: number }[] = JSON.parse(
    readFileSync(ENGLISH_COUNTS, "utf8"),
  );
  for (const { word, count } of counted) {
    const code = word.toLowerCase();
    counts.set(code, (counts.get(code) ?? 0) + count);
  }
  const spelled = new Map<string, string>();
  for (const text of readFileSync(ENGLISH_WORDS, "utf8").split("\n")) {
    const code = text.toLowerCase();
    const isWord = /^[a-z]{2,}$/.test(code) || text === "a" || text === "I";
    // "may" before "May".
    if (isWord && !HALVES.has(code) && (text === code || !spelled.has(code))) {
      spelled.set(code, text);
    }
  }
  const words = [...spelled].map(([code, text]) => ({ text, code, count: counts.get(code) ?? 0 }));
  const contractions = CONTRACTIONS.map((text, place) => ({
    text,
    code: text.toLowerCase().replace("'", ""),
    count: MOST_FREQUENT_CONTRACTION / (place + 1),
  }));
  return [...words, ...contractions]
    .filter(({ text }) => !COARSE.test(text))
    .sort((one, other) => other.count - one.count)
    .slice(0, WORDS);
}

/**
 * Under each beginning the most frequent words that go on so. librime's own
 * completion would list them by the alphabet.
 */
function rowsByBeginning(words: Word[]): DictionaryRow[] {
  const found = new Map<string, DictionaryRow[]>();
  for (const { text, code, count } of words) {
    for (let length = 1; length <= code.length; length++) {
      const beginning = code.slice(0, length);
      const rows = found.get(beginning) ?? [];
      if (rows.length === 0) found.set(beginning, rows);
      if (rows.length < WORDS_FOR_A_BEGINNING) rows.push([text, beginning, count]);
    }
  }
  return [...found.values()].flat();
}
