import { getPreferredJapaneseWords } from "./getPreferredJapaneseWords";
import { NINE_KEY_RULES } from "./nineKeys";
import { isKana, kanaToKeys } from "./schemas/kana";

/** The part of a composition for which the user has not selected a candidate yet. */
export interface PendingInput {
  /** The typed characters, one for each key that librime has received. */
  typedText: string;
  /**
   * The keys that librime has received, with spaces between the syllables that it has recognised.
   */
  keys: string;
  /** librime's preview: the text that it would insert for the keys. */
  convertedText: string;
  /**
   * librime's comment on its first candidate. For the nine-key layout, it contains the letters that
   * the digits stand for.
   */
  comment: string;
}

/** Defines how one language is typed and displayed. */
export interface CompositionRules {
  accepts(character: string, isComposing: boolean): boolean;
  /** Returns one of librime's keys for each character. */
  toRimeKeys(typedText: string): string;
  formatPreedit(input: PendingInput): string;
  /**
   * Whether the displayed text has one character for each typed one. If so, the keyboard requests
   * server suggestions only for the part that is not converted yet; otherwise, for the whole input.
   */
  showsTypedText: boolean;
  /**
   * Whether only librime's first candidate is offered. The others cover only a part of the input.
   */
  hasSingleCandidate?: true;
  /** Returns the words that are offered before librime's candidates. */
  getPreferredWords?(typedText: string, rimeWords: string[]): string[];
  /**
   * Returns a candidate as it is inserted. English candidates get the capitals that the user has
   * typed.
   */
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
