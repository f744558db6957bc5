import { getPreferredJapaneseWords } from "./getPreferredJapaneseWords";
import { NINE_KEY_RULES } from "./nineKeys";
import { isKana, kanaToKeys } from "./schemas/kana";

/** The part of a composition for which the user has not selected a candidate yet. */
export interface PendingInput {
  /** The typed characters. librime has received one key for each of them. */
  typedText: string;
  /**
   * The keys that librime has received, with spaces between the syllables that librime has
   * recognised.
   */
  keys: string;
  /** The text that librime would insert for the keys. */
  convertedText: string;
  /**
   * librime's comment on its first candidate. With the nine-key layout, it contains the letters
   * that the digits stand for.
   */
  comment: string;
}

/** Schema-specific rules for typing and displaying text. */
export interface CompositionRules {
  acceptsCharacter(character: string, isComposing: boolean): boolean;
  /** Converts the typed characters to librime's keys, one key for each character. */
  toRimeKeys(typedText: string): string;
  formatPreedit(input: PendingInput): string;
  /**
   * Whether the displayed text has one character for each typed character, apart from spaces. If
   * so, the keyboard requests server suggestions only for the unconverted part, otherwise for the
   * whole input.
   */
  showsTypedText: boolean;
  /**
   * Whether to offer only librime's first candidate, because the others cover only part of the
   * input.
   */
  hasSingleCandidate?: true;
  /** Returns words to offer before librime's candidates. */
  getPreferredWords?(typedText: string, rimeWords: string[]): string[];
  /**
   * Returns the text to insert for a candidate. In English, it gets the capital letters that the
   * user has typed.
   */
  formatCandidate(candidate: string, typedText: string): string;
}

const identity = (text: string) => text;

const PINYIN_RULES: CompositionRules = {
  acceptsCharacter: (character) => /^[a-z]$/.test(character),
  toRimeKeys: identity,
  formatPreedit: ({ keys }) => keys,
  showsTypedText: true,
  formatCandidate: identity,
};

const ENGLISH_RULES: CompositionRules = {
  acceptsCharacter: (character) => /^[a-zA-Z]$/.test(character),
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
  acceptsCharacter: (character) => /^[a-zQWERTOP]$/.test(character),
  toRimeKeys: identity,
  hasSingleCandidate: true,
  formatPreedit: ({ convertedText }) => convertedText,
  showsTypedText: false,
  formatCandidate: identity,
};

const JAPANESE_RULES: CompositionRules = {
  acceptsCharacter: isKana,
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
