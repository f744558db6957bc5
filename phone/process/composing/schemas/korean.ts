import type { DictionaryRow, RimeSchema } from "./RimeSchema";

// Keys of the Korean two-set layout (dubeolsik), in the order in which Unicode numbers Korean
// syllables.
const INITIAL_CONSONANT_KEYS = "r R s e E f a q Q t T d w W c z x v g".split(" ");
const VOWEL_KEYS = "k o i O j p u P h hk ho hl y n nj np nl b m ml l".split(" ");
const FINAL_CONSONANT_KEYS =
  " r R rt s sw sg e f fr fa fq ft fx fv fg a q qt t T d w c z x v g".split(" ");
const FIRST_SYLLABLE_CODE = 0xac00;

const CONSONANT_LETTERS = "ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
const VOWEL_LETTERS = "ㅏㅐㅑㅒㅓㅔㅕㅖㅗㅘㅙㅚㅛㅜㅝㅞㅟㅠㅡㅢㅣ";

export const KOREAN_SCHEMA: RimeSchema = {
  id: "ko_KR_dubeolsik",
  translator: "script",
  speller: { alphabet: "abcdefghijklmnopqrstuvwxyzQWERTOP" },
  translation: { enable_completion: false },
  createRows: () => [
    ...createSyllableRows(),
    ...createLetterRows(INITIAL_CONSONANT_KEYS, CONSONANT_LETTERS),
    ...createLetterRows(VOWEL_KEYS, VOWEL_LETTERS),
  ],
  probe: ["gksrmf", "한글"],
};

function createSyllableRows(): DictionaryRow[] {
  const codes = INITIAL_CONSONANT_KEYS.flatMap((initial) =>
    VOWEL_KEYS.flatMap((vowel) => FINAL_CONSONANT_KEYS.map((final) => initial + vowel + final)),
  );
  return codes.map((code, index) => [String.fromCharCode(FIRST_SYLLABLE_CODE + index), code, 1000]);
}

/**
 * Creates dictionary rows for single letters. Their weight is so low that librime uses them only if
 * no syllable fits.
 */
const createLetterRows = (codes: string[], characters: string): DictionaryRow[] =>
  codes.map((code, index) => [characters.charAt(index), code, 0.001]);
