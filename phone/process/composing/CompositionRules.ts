import { getPreferredJapaneseWords } from "./getPreferredJapaneseWords";
import { NINE_KEY_RULES } from "./nineKeys";
import { isKana, kanaToKeys } from "./schemas/kana";

/** The part of a composition that is not chosen yet. */
export interface PendingInput {
  /** What was typed, one character for each of librime's keys. */
  typedText: string;
  /** librime's keys, with blanks between the syllables that it found. */
  keys: string;
  convertedText: string;
  /** What librime notes on the first candidate. */
  comment: string;
}

/** How one language is typed and shown. */
export interface CompositionRules {
  accepts(character: string, isComposing: boolean): boolean;
  /** One of librime's keys for each character. */
  toRimeKeys(typedText: string): string;
  formatPreedit(input: PendingInput): string;
  /**
   * The server is asked about the letters that are not converted yet. Where they do
   * not stand one for one in what is shown, it is asked about all that was typed.
   */
  showsTypedText: boolean;
  /** Where librime's first word is the whole input, and the others are mere pieces of it. */
  hasSingleCandidate?: true;
  /** What comes before librime's own words. */
  getPreferredWords?(typedText: string, rimeWords: string[]): string[];
  /** A candidate as it is written. */
  formatCandidate(candidate: string, typedText: string): string;
}

const identity = (text: string) => text;

const PINYIN_RULES: CompositionRules = {
  accepts: (character) => /^[a-z]$/.test(character),
  toRimeKeys: identity,
  formatPreedit: ({ keys }) => keys,
  showsTypedText: true,
  formatCandidate: identity,
};

const ENGLISH_RULES: CompositionRules = {
  accepts: (character) => /^[a-zA-Z]$/.test(character),
  toRimeKeys: (typedText) => typedText.toLowerCase(),
  formatPreedit: ({ typedText }) => typedText,
  showsTypedText: true,
  formatCandidate(candidate, typedText) {
    if (/^[A-Z]{2}/.test(typedText)) return candidate.toUpperCase();
    if (/^[A-Z]/.test(typedText)) return candidate.charAt(0).toUpperCase() + candidate.slice(1);
    return candidate;
  },
};

const KOREAN_RULES: CompositionRules = {
  accepts: (character) => /^[a-zQWERTOP]$/.test(character),
  toRimeKeys: identity,
  hasSingleCandidate: true,
  formatPreedit: ({ convertedText }) => convertedText,
  showsTypedText: false,
  formatCandidate: identity,
};

const JAPANESE_RULES: CompositionRules = {
  accepts: isKana,
  getPreferredWords: getPreferredJapaneseWords,
  toRimeKeys: kanaToKeys,
  formatPreedit: ({ typedText }) => typedText,
  showsTypedText: true,
  formatCandidate: identity,
};

export const COMPOSITION_RULES: Record<string, CompositionRules> = {
  en_US_qwerty: ENGLISH_RULES,
  ja_JP_kana_12key_flick: JAPANESE_RULES,
  ko_KR_dubeolsik: KOREAN_RULES,
  zh_CN_pinyin_9key: NINE_KEY_RULES,
  zh_CN_pinyin_full: PINYIN_RULES,
  zh_TW_pinyin_full: PINYIN_RULES,
};
