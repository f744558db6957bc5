import { type Segment, writeSentence } from "./libkkc";
import { usualWritings } from "./schemas/japanese";

/** So many ways to write it are compared, and the best ones offered. */
const COMPARED = 5;
const OFFERED = 3;
/** An everyday word in an odd writing puts a sentence so many places back. */
const ODD_WORD = 3;
/** Among words that sound the same the dictionary's order counts more than libkkc's. */
const DICTIONARY_PLACE = 1.5;
/** libkkc would take seconds for a long text, so its beginning is decided before the rest. */
const LONGEST = 14;
/** From a hiragana to the katakana of the same sound. */
const TO_KATAKANA = 0x60;

const usual = usualWritings();
let last: { kana: string; words: string[] } = { kana: "", words: [] };
/** Of the text that is being typed: each key would ask for them again. */
const beginnings = new Map<string, Segment[]>();

/**
 * What somebody most likely means with these kana, then the kana themselves: libkkc knows
 * what follows what, librime's dictionary the order of words that sound the same.
 */
export function firstJapaneseWords(kana: string, dictionaryWords: string[]): string[] {
  if (kana !== last.kana) {
    const sentences = writeLong(kana, dictionaryWords).slice(0, OFFERED);
    const words = new Set([usual.get(kana) ?? "", ...sentences, kana, toKatakana(kana)]);
    words.delete("");
    // Without libkkc all is left to librime.
    last = { kana, words: sentences.length > 0 ? [...words] : [] };
  }
  return last.words;
}

function writeLong(kana: string, dictionaryWords: string[]): string[] {
  if (kana.length <= LONGEST) {
    beginnings.clear();
    return write(kana, dictionaryWords).map(textOf);
  }
  let written = "";
  let rest = kana;
  while (rest.length > LONGEST) {
    const beginning = rest.slice(0, LONGEST);
    const segments = beginnings.get(beginning) ?? beginningOf(beginning);
    if (segments.length === 0) return [];
    beginnings.set(beginning, segments);
    written += textOf(segments);
    rest = rest.slice(readingOf(segments).length);
  }
  return write(rest, []).map((segments) => written + textOf(segments));
}

/** What stands before its last word: that one and its endings may go on. */
function beginningOf(kana: string): Segment[] {
  const [segments = []] = write(kana, []);
  const isWord = ({ writing }: Segment, place: number) => place > 0 && !/^[ぁ-ん]/.test(writing);
  const lastWord = segments.findLastIndex(isWord);
  return segments.slice(0, lastWord > 0 ? lastWord : Math.ceil(segments.length / 2));
}

/** The best way first. */
function write(kana: string, dictionaryWords: string[]): Segment[][] {
  const rankOf = (segments: Segment[], place: number) => {
    const inDictionary = segments.length === 1 ? dictionaryWords.indexOf(textOf(segments)) : -1;
    const dictionaryPlace = inDictionary < 0 ? dictionaryWords.length : inDictionary;
    return place + DICTIONARY_PLACE * dictionaryPlace + ODD_WORD * countOddWords(segments);
  };
  return writeSentence(kana, COMPARED)
    .map((segments, place) => ({ segments, rank: rankOf(segments, place) }))
    .sort((one, other) => one.rank - other.rank)
    .map(({ segments }) => segments);
}

const textOf = (segments: Segment[]) => segments.map(({ writing }) => writing).join("");
const readingOf = (segments: Segment[]) => segments.map(({ reading }) => reading).join("");

/**
 * Each is one part or several: "おきます" is divided before each ending.
 * Shorter ones are as often a part of something else.
 */
function countOddWords(segments: Segment[]): number {
  let count = 0;
  for (let start = 0; start < segments.length; start++) {
    let reading = "";
    let writing = "";
    for (const segment of segments.slice(start)) {
      reading += segment.reading;
      writing += segment.writing;
      if (reading.length < (segment === segments[start] ? 2 : 4)) continue;
      if ((usual.get(reading) ?? writing) !== writing) count++;
    }
  }
  return count;
}

const toKatakana = (kana: string) =>
  kana.replace(/[ぁ-ゔ]/g, (each) => String.fromCharCode(each.charCodeAt(0) + TO_KATAKANA));
