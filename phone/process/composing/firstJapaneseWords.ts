import { type Segment, writeSentence } from "./libkkc";
import { usualWritings } from "./schemas/japanese";

/** So many ways to write it are compared, and the best ones offered. */
const COMPARED = 5;
const OFFERED = 3;
/** An everyday word in an odd writing puts a sentence so many places back. */
const ODD_WORD = 3;
/** Among words that sound the same the dictionary's order counts more than libkkc's. */
const DICTIONARY_PLACE = 1.5;
/** From a hiragana to the katakana of the same sound. */
const TO_KATAKANA = 0x60;

const usual = usualWritings();
let last: { kana: string; words: string[] } = { kana: "", words: [] };

/**
 * What somebody most likely means with these kana, then the kana themselves: libkkc knows
 * what follows what, librime's dictionary the order of words that sound the same.
 */
export function firstJapaneseWords(kana: string, dictionaryWords: string[]): string[] {
  if (kana !== last.kana) {
    const rankOf = (segments: Segment[], place: number) => {
      const inDictionary = segments.length === 1 ? dictionaryWords.indexOf(textOf(segments)) : -1;
      const dictionaryPlace = inDictionary < 0 ? dictionaryWords.length : inDictionary;
      return place + DICTIONARY_PLACE * dictionaryPlace + ODD_WORD * countOddWords(segments);
    };
    const sentences = writeSentence(kana, COMPARED)
      .map((segments, place) => ({ text: textOf(segments), rank: rankOf(segments, place) }))
      .sort((one, other) => one.rank - other.rank)
      .slice(0, OFFERED)
      .map(({ text }) => text);
    const words = new Set([usual.get(kana) ?? "", ...sentences, kana, toKatakana(kana)]);
    words.delete("");
    last = { kana, words: [...words] };
  }
  return last.words;
}

const textOf = (segments: Segment[]) => segments.map(({ writing }) => writing).join("");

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
