import { readFileSync } from "node:fs";
import {
  ADJECTIVES,
  EVERYDAY_WORDS,
  GODAN_VERBS,
  ICHIDAN_VERBS,
  KANA_WORDS,
  PARTICLES,
} from "./japaneseWords";
import { isKana, KANA_KEYS, kanaToKeys, keysToKana } from "./kana";
import type { DictionaryRow, RimeSchema } from "./RimeSchema";
import { JAPANESE_WORDS_FILE } from "./sources";

export const JAPANESE_SCHEMA: RimeSchema = {
  id: "ja_JP_kana_12key_flick",
  translator: "table",
  speller: { alphabet: KANA_KEYS },
  translation: { enable_completion: false, enable_sentence: true },
  createRows: createDictionaryRows,
  probe: [kanaToKeys("にほんご"), "日本語"],
};

type JapaneseWord = readonly [reading: string, writing: string];

/**
 * Logarithms of the weights, by the length of the reading. librime subtracts 18.4 for each word of
 * a sentence. With smaller weights, it would prefer sentences with few words, and these are often
 * nonsense.
 */
const LOGARITHMIC_WORD_WEIGHTS = {
  particle: (length: number) => 31 + length,
  kanaWord: (length: number) => 30 + 3.4 * length,
  everydayWord: (length: number) => 26 + 3.4 * length,
  dictionaryWord: (length: number) => 18 + 2.3 * length,
  /** Added for each written form that comes before this one in the same dictionary entry. */
  laterForm: -1.5,
  withEnding: 2.6,
  oneKanaWord: -2.5,
  plainKana: -12,
};

function createDictionaryRows(): DictionaryRow[] {
  const rowsByWord = new Map<string, DictionaryRow>();
  const addRow = ([reading, writtenForm]: JapaneseWord, weight: number) => {
    const key = `${writtenForm}\t${reading}`;
    if (!rowsByWord.has(key))
      rowsByWord.set(key, [writtenForm, kanaToKeys(reading), Math.exp(weight)]);
  };
  const addRows = (words: JapaneseWord[], getWeight: (length: number) => number) => {
    for (const word of words) addRow(word, getWeight(word[0].length));
  };
  addRows(PARTICLES, LOGARITHMIC_WORD_WEIGHTS.particle);
  addRows(KANA_WORDS, LOGARITHMIC_WORD_WEIGHTS.kanaWord);
  addRows(getEverydayWords(), LOGARITHMIC_WORD_WEIGHTS.everydayWord);
  for (const [reading, writtenForms, ending] of readDictionaryEntries()) {
    const { length } = reading;
    const weight =
      LOGARITHMIC_WORD_WEIGHTS.dictionaryWord(length) +
      (ending ? LOGARITHMIC_WORD_WEIGHTS.withEnding : 0) +
      (length === 1 ? LOGARITHMIC_WORD_WEIGHTS.oneKanaWord : 0);
    for (const [index, writtenForm] of writtenForms.entries()) {
      addRow([reading, writtenForm + ending], weight + index * LOGARITHMIC_WORD_WEIGHTS.laterForm);
    }
  }
  for (const key of KANA_KEYS) {
    const kana = keysToKana(key);
    addRow([kana, kana], LOGARITHMIC_WORD_WEIGHTS.plainKana);
  }
  return [...rowsByWord.values()];
}

/** Returns the usual written form of each everyday word, by reading. */
export function getUsualWrittenForms(): Map<string, string> {
  // Add words without their endings, because libkkc returns endings as separate segments.
  const stems = [...ICHIDAN_VERBS, ...ADJECTIVES].map(removeLastKana);
  const politeStems = GODAN_VERBS.flatMap((verb) =>
    appendEndings(removeLastKana(verb), getGodanEndings(verb)[1]),
  );
  const words = [...PARTICLES, ...KANA_WORDS, ...getEverydayWords(), ...stems, ...politeStems];
  // If several words have the same reading, the first one must win. A `Map` keeps the last one, so
  // reverse the order.
  return new Map(words.reverse());
}

/** If words have the same reading, the first one wins: "起きます" (get up) before "置きます" (put). */
const getEverydayWords = (): JapaneseWord[] => [
  ...EVERYDAY_WORDS,
  ...ICHIDAN_VERBS.flatMap(conjugateIchidanVerb),
  ...GODAN_VERBS.flatMap(conjugateGodanVerb),
  ...ADJECTIVES.flatMap(inflectAdjective),
];

const appendEndings = ([reading, writtenForm]: JapaneseWord, endings: string): JapaneseWord[] =>
  endings.split(" ").map((ending) => [reading + ending, writtenForm + ending]);

const removeLastKana = ([reading, writtenForm]: JapaneseWord): JapaneseWord => [
  reading.slice(0, -1),
  writtenForm.slice(0, -1),
];

const POLITE_ENDINGS = "ます ました ません ませんでした ましょう ましょうか たい たいです";

/**
 * The endings of godan verbs, by the last kana of the verb: the kana before "ない", the kana before
 * "ます", and the forms with "て" and "た".
 */
const GODAN_ENDINGS: Record<string, [open: string, polite: string, joined: string]> = {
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

const getGodanEndings = ([reading]: JapaneseWord) =>
  GODAN_ENDINGS[reading.slice(-1)] ?? ["", "", ""];

function conjugateGodanVerb(verb: JapaneseWord): JapaneseWord[] {
  const [negative, polite, teForms] = getGodanEndings(verb);
  const stem = removeLastKana(verb);
  return [
    verb,
    ...appendEndings(stem, POLITE_ENDINGS.replace(/(^| )/g, `$1${polite}`)),
    ...appendEndings(stem, `${negative}ない ${negative}なかった`),
    // "行く" (go) is the only verb in the list whose "て" and "た" forms are irregular.
    ...appendEndings(stem, verb[1] === "行く" ? "って った" : teForms),
  ];
}

const conjugateIchidanVerb = (verb: JapaneseWord): JapaneseWord[] => [
  verb,
  ...appendEndings(removeLastKana(verb), `${POLITE_ENDINGS} て た ない なかった`),
];

const inflectAdjective = (adjective: JapaneseWord): JapaneseWord[] => [
  adjective,
  ...appendEndings(removeLastKana(adjective), "く くて かった くない くなかった"),
];

/**
 * The kana that can follow a word (okurigana), by the Latin letter that represents them in the
 * dictionary.
 */
const OKURIGANA_BY_LETTER: Record<string, string> = {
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

/** Reads the dictionary. Its lines look like "うごk /動/" or "しれい /指令;an order/司令/". */
function* readDictionaryEntries(): Generator<
  [reading: string, writings: string[], ending: string]
> {
  const text = new TextDecoder("euc-jp").decode(readFileSync(JAPANESE_WORDS_FILE));
  for (const [, reading = "", letter = "", entry = ""] of text.matchAll(
    /^([^\s;a-z]+)([a-z]?) \/(.*)\/$/gm,
  )) {
    if (!isKana(reading)) continue;
    const writtenForms = entry
      .split("/")
      .map((writtenForm) => writtenForm.replace(/;.*/, ""))
      // Skip entries that are expressions in parentheses or contain placeholders for numbers.
      .filter((writtenForm) => writtenForm !== "" && !/[\s()[\]"#]/.test(writtenForm));
    if (letter === "") yield [reading, writtenForms, ""];
    for (const kana of letter && (OKURIGANA_BY_LETTER[letter] ?? ""))
      yield [reading + kana, writtenForms, kana];
  }
}
