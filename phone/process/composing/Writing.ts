import { firstJapaneseWords } from "./firstJapaneseWords";
import { NINE_KEYS } from "./nineKeys";
import { isKana, toKeys } from "./schemas/kana";

/** The part of a composition that is not chosen yet. */
export interface OpenPart {
  /** What was typed, one character for each of librime's keys. */
  typed: string;
  /** librime's keys, with blanks between the syllables that it found. */
  keys: string;
  converted: string;
  /** What librime notes on the first candidate. */
  comment: string;
}

/** How one language is typed and shown. */
export interface Writing {
  takes(character: string, isComposing: boolean): boolean;
  /** One of librime's keys for each character. */
  toKeys(typed: string): string;
  show(part: OpenPart): string;
  /**
   * The server is asked about the letters that are not converted yet. Where they do
   * not stand one for one in what is shown, it is asked about all that was typed.
   */
  showsWhatWasTyped: boolean;
  /** Where librime's first word is the whole input, and the others are mere pieces of it. */
  hasOneWord?: true;
  /** What comes before librime's own words. */
  firstWords?(typed: string, librimeWords: string[]): string[];
  /** A candidate as it is written. */
  toWord(candidate: string, typed: string): string;
}

const asItIs = (text: string) => text;

const PINYIN: Writing = {
  takes: (character) => /^[a-z]$/.test(character),
  toKeys: asItIs,
  show: ({ keys }) => keys,
  showsWhatWasTyped: true,
  toWord: asItIs,
};

const ENGLISH: Writing = {
  takes: (character) => /^[a-zA-Z]$/.test(character),
  toKeys: (typed) => typed.toLowerCase(),
  show: ({ typed }) => typed,
  showsWhatWasTyped: true,
  toWord(candidate, typed) {
    if (/^[A-Z]{2}/.test(typed)) return candidate.toUpperCase();
    if (/^[A-Z]/.test(typed)) return candidate.charAt(0).toUpperCase() + candidate.slice(1);
    return candidate;
  },
};

const KOREAN: Writing = {
  takes: (character) => /^[a-zQWERTOP]$/.test(character),
  toKeys: asItIs,
  hasOneWord: true,
  show: ({ converted }) => converted,
  showsWhatWasTyped: false,
  toWord: asItIs,
};

const JAPANESE: Writing = {
  takes: isKana,
  firstWords: firstJapaneseWords,
  toKeys,
  show: ({ typed }) => typed,
  showsWhatWasTyped: true,
  toWord: asItIs,
};

export const WRITINGS: Record<string, Writing> = {
  en_US_qwerty: ENGLISH,
  ja_JP_kana_12key_flick: JAPANESE,
  ko_KR_dubeolsik: KOREAN,
  zh_CN_pinyin_9key: NINE_KEYS,
  zh_CN_pinyin_full: PINYIN,
  zh_TW_pinyin_full: PINYIN,
};
