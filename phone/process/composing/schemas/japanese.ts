import { readFileSync } from "node:fs";
import {
  ADJECTIVES,
  CHANGING_VERBS,
  KANA_WORDS,
  PARTICLES,
  STEADY_VERBS,
  WORDS,
} from "./japaneseWords";
import { isKana, KANA_KEYS, toKana, toKeys } from "./kana";
import type { DictionaryRow, Schema } from "./Schema";
import { JAPANESE_WORDS } from "./sources";

export const JAPANESE: Schema = {
  id: "ja_JP_kana_12key_flick",
  translator: "table",
  speller: { alphabet: KANA_KEYS },
  translation: { enable_completion: false, enable_sentence: true },
  rows,
  probe: [toKeys("にほんご"), "日本語"],
};

type Word = readonly [reading: string, writing: string];

/**
 * The weights are logarithms. librime takes 18.4 off for each word of a sentence:
 * with small ones the fewest words would win, and nonsense come first.
 */
const WEIGHTS = {
  particle: (length: number) => 31 + length,
  kanaWord: (length: number) => 30 + 3.4 * length,
  everyday: (length: number) => 26 + 3.4 * length,
  other: (length: number) => 18 + 2.3 * length,
  /** For each place in its entry. */
  later: -1.5,
  withEnding: 2.6,
  oneKana: -2.5,
  singleKana: -12,
};

function rows(): DictionaryRow[] {
  const found = new Map<string, DictionaryRow>();
  const add = ([reading, writing]: Word, weight: number) => {
    const key = `${writing}\t${reading}`;
    if (!found.has(key)) found.set(key, [writing, toKeys(reading), Math.exp(weight)]);
  };
  const addAll = (words: Word[], weight: (length: number) => number) => {
    for (const word of words) add(word, weight(word[0].length));
  };
  addAll(PARTICLES, WEIGHTS.particle);
  addAll(KANA_WORDS, WEIGHTS.kanaWord);
  addAll(everydayWords(), WEIGHTS.everyday);
  for (const [reading, writings, ending] of dictionaryEntries()) {
    const { length } = reading;
    const weight =
      WEIGHTS.other(length) +
      (ending ? WEIGHTS.withEnding : 0) +
      (length === 1 ? WEIGHTS.oneKana : 0);
    for (const [place, writing] of writings.entries()) {
      add([reading, writing + ending], weight + place * WEIGHTS.later);
    }
  }
  for (const key of KANA_KEYS) {
    const kana = toKana(key);
    add([kana, kana], WEIGHTS.singleKana);
  }
  return [...found.values()];
}

/** How the everyday words are written, by their readings. */
export function usualWritings(): Map<string, string> {
  // What endings follow, as they are divided in sentences.
  const stems = [...STEADY_VERBS, ...ADJECTIVES].map(withoutLast);
  const politeStems = CHANGING_VERBS.flatMap((verb) =>
    withEndings(withoutLast(verb), changesOf(verb)[1]),
  );
  const words = [...PARTICLES, ...KANA_WORDS, ...everydayWords(), ...stems, ...politeStems];
  // Of two that sound the same the first one counts.
  return new Map(words.reverse());
}

/** Where two sound the same, the first one wins: "get up" before "put". */
const everydayWords = (): Word[] => [
  ...WORDS,
  ...STEADY_VERBS.flatMap(steadyForms),
  ...CHANGING_VERBS.flatMap(changingForms),
  ...ADJECTIVES.flatMap(adjectiveForms),
];

const withEndings = ([reading, writing]: Word, endings: string): Word[] =>
  endings.split(" ").map((ending) => [reading + ending, writing + ending]);

const withoutLast = ([reading, writing]: Word): Word => [
  reading.slice(0, -1),
  writing.slice(0, -1),
];

const POLITE = "ます ました ません ませんでした ましょう ましょうか たい たいです";

/** By the last kana: before "ない", before "ます", and the forms with "て" and "た". */
const CHANGES: Record<string, [open: string, polite: string, joined: string]> = {
  う: ["わ", "い", "って った"],
  く: ["か", "き", "いて いた"],
  ぐ: ["が", "ぎ", "いで いだ"],
  す: ["さ", "し", "して した"],
  つ: ["た", "ち", "って った"],
  ぬ: ["な", "に", "んで んだ"],
  ぶ: ["ば", "び", "んで んだ"],
  む: ["ま", "み", "んで んだ"],
  る: ["ら", "り", "って った"],
};

const changesOf = ([reading]: Word) => CHANGES[reading.slice(-1)] ?? ["", "", ""];

function changingForms(verb: Word): Word[] {
  const [open, polite, joined] = changesOf(verb);
  const stem = withoutLast(verb);
  return [
    verb,
    ...withEndings(stem, POLITE.replace(/(^| )/g, `$1${polite}`)),
    ...withEndings(stem, `${open}ない ${open}なかった`),
    // The one verb that is joined unlike its kind.
    ...withEndings(stem, verb[1] === "行く" ? "って った" : joined),
  ];
}

const steadyForms = (verb: Word): Word[] => [
  verb,
  ...withEndings(withoutLast(verb), `${POLITE} て た ない なかった`),
];

const adjectiveForms = (adjective: Word): Word[] => [
  adjective,
  ...withEndings(withoutLast(adjective), "く くて かった くない くなかった"),
];

/** The first kana of what may follow, by the letter that the dictionary has for them. */
const ENDINGS: Record<string, string> = {
  a: "あ",
  b: "ばびぶべぼ",
  c: "ち",
  d: "だぢづでど",
  e: "え",
  g: "がぎぐげご",
  h: "はひふへほ",
  i: "い",
  j: "じ",
  k: "かきくけこ",
  m: "まみむめも",
  n: "なにぬねのん",
  o: "お",
  p: "ぱぴぷぺぽ",
  r: "らりるれろ",
  s: "さしすせそ",
  t: "たちつてとっ",
  u: "う",
  w: "わ",
  z: "ざじずぜぞ",
};

/** Lines such as "うごk /動/" and "しれい /指令;an order/司令/". */
function* dictionaryEntries(): Generator<[reading: string, writings: string[], ending: string]> {
  const text = new TextDecoder("euc-jp").decode(readFileSync(JAPANESE_WORDS));
  for (const [, reading = "", letter = "", entry = ""] of text.matchAll(
    /^([^\s;a-z]+)([a-z]?) \/(.*)\/$/gm,
  )) {
    if (!isKana(reading)) continue;
    const writings = entry
      .split("/")
      .map((writing) => writing.replace(/;.*/, ""))
      // Some are programs in brackets.
      .filter((writing) => writing !== "" && !/[\s()[\]"#]/.test(writing));
    if (letter === "") yield [reading, writings, ""];
    for (const kana of letter && (ENDINGS[letter] ?? "")) yield [reading + kana, writings, kana];
  }
}
