import { type ConvertedSegment, convertKana } from "./libkkc";
import { getUsualWrittenForms } from "./schemas/japanese";

/** How many of libkkc's conversions are ranked, and how many of them are offered. */
const MAX_COMPARED_SENTENCES = 5;
const MAX_OFFERED_SENTENCES = 3;
/** Ranking penalty, in places, for each everyday word in an unusual written form. */
const UNUSUAL_WRITTEN_FORM_PENALTY = 3;
/** Weight of a word's rank in librime's dictionary, relative to its rank in libkkc's results. */
const DICTIONARY_RANK_WEIGHT = 1.5;
/**
 * Longer texts are converted in parts, because libkkc would take seconds to convert them at once.
 */
const MAX_KANA_PER_CONVERSION = 14;
/** Difference between the Unicode code points of a hiragana and the corresponding katakana. */
const HIRAGANA_TO_KATAKANA_OFFSET = 0x60;

const usualWrittenForms = getUsualWrittenForms();
let lastResult: { kana: string; words: string[] } = { kana: "", words: [] };
/**
 * Cached conversions of the start of the current text, so that they aren't repeated at every key
 * press.
 */
const convertedPrefixes = new Map<string, ConvertedSegment[]>();

/**
 * Returns the most likely written forms of a kana text, followed by the text in hiragana and
 * katakana. libkkc chooses words that fit together, and librime's dictionary ranks words that sound
 * the same.
 */
export function getPreferredJapaneseWords(kana: string, dictionaryWords: string[]): string[] {
  if (kana !== lastResult.kana) {
    const sentences = convertToSentences(kana, dictionaryWords).slice(0, MAX_OFFERED_SENTENCES);
    const words = new Set([
      usualWrittenForms.get(kana) ?? "",
      ...sentences,
      kana,
      toKatakana(kana),
    ]);
    words.delete("");
    // Without libkkc, there are no conversions. Return no words, so that only librime's candidates
    // are offered.
    lastResult = { kana, words: sentences.length > 0 ? [...words] : [] };
  }
  return lastResult.words;
}

function convertToSentences(kana: string, dictionaryWords: string[]): string[] {
  if (kana.length <= MAX_KANA_PER_CONVERSION) {
    convertedPrefixes.clear();
    return rankConversions(kana, dictionaryWords).map(joinWrittenForms);
  }
  let convertedText = "";
  let remainingKana = kana;
  while (remainingKana.length > MAX_KANA_PER_CONVERSION) {
    const prefix = remainingKana.slice(0, MAX_KANA_PER_CONVERSION);
    const segments = convertedPrefixes.get(prefix) ?? convertStablePrefix(prefix);
    if (segments.length === 0) return [];
    convertedPrefixes.set(prefix, segments);
    convertedText += joinWrittenForms(segments);
    remainingKana = remainingKana.slice(joinReadings(segments).length);
  }
  return rankConversions(remainingKana, []).map(
    (segments) => convertedText + joinWrittenForms(segments),
  );
}

/** Converts all but the last word of a text, because the next kana may still change that word. */
function convertStablePrefix(kana: string): ConvertedSegment[] {
  const [segments = []] = rankConversions(kana, []);
  const isWord = ({ writtenForm }: ConvertedSegment, index: number) =>
    index > 0 && !/^[ぁ-ん]/.test(writtenForm);
  const lastWord = segments.findLastIndex(isWord);
  return segments.slice(0, lastWord > 0 ? lastWord : Math.ceil(segments.length / 2));
}

/** Returns the possible conversions, ordered from best to worst. */
function rankConversions(kana: string, dictionaryWords: string[]): ConvertedSegment[][] {
  const getRank = (segments: ConvertedSegment[], index: number) => {
    const dictionaryIndex =
      segments.length === 1 ? dictionaryWords.indexOf(joinWrittenForms(segments)) : -1;
    const dictionaryRank = dictionaryIndex < 0 ? dictionaryWords.length : dictionaryIndex;
    return (
      index +
      DICTIONARY_RANK_WEIGHT * dictionaryRank +
      UNUSUAL_WRITTEN_FORM_PENALTY * countUnusualWrittenForms(segments)
    );
  };
  return convertKana(kana, MAX_COMPARED_SENTENCES)
    .map((segments, index) => ({ segments, rank: getRank(segments, index) }))
    .sort((a, b) => a.rank - b.rank)
    .map(({ segments }) => segments);
}

const joinWrittenForms = (segments: ConvertedSegment[]) =>
  segments.map(({ writtenForm }) => writtenForm).join("");
const joinReadings = (segments: ConvertedSegment[]) =>
  segments.map(({ reading }) => reading).join("");

/**
 * Counts the everyday words that are not in their usual written form. A word can span several
 * segments, such as "おきます", which is split before its ending. Skips short readings, because they
 * are often part of another word.
 */
function countUnusualWrittenForms(segments: ConvertedSegment[]): number {
  let count = 0;
  for (let start = 0; start < segments.length; start++) {
    let reading = "";
    let writtenForm = "";
    for (const segment of segments.slice(start)) {
      reading += segment.reading;
      writtenForm += segment.writtenForm;
      if (reading.length < (segment === segments[start] ? 2 : 4)) continue;
      if ((usualWrittenForms.get(reading) ?? writtenForm) !== writtenForm) count++;
    }
  }
  return count;
}

const toKatakana = (kana: string) =>
  kana.replace(/[ぁ-ゔ]/g, (hiragana) =>
    String.fromCharCode(hiragana.charCodeAt(0) + HIRAGANA_TO_KATAKANA_OFFSET),
  );
