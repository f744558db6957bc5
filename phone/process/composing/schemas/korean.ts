import type { DictionaryRow, RimeSchema } from "./RimeSchema";

// Keys of the Korean two-set layout (dubeolsik), in the order in which Unicode numbers Korean
// syllables.
const INITIALS = "r R s e E f a q Q t T d w W c z x v g".split(" ");
const VOWELS = "k o i O j p u P h hk ho hl y n nj np nl b m ml l".split(" ");
const FINALS = " r R rt s sw sg e f fr fa fq ft fx fv fg a q qt t T d w c z x v g".split(" ");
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
    ...createLetterRows(INITIALS, CONSONANT_LETTERS),
    ...createLetterRows(VOWELS, VOWEL_LETTERS),
  ],
  probe: ["gksrmf", "한글"],
};

function createSyllableRows(): DictionaryRow[] {
  const codes = INITIALS.flatMap((initial) =>
    VOWELS.flatMap((vowel) => FINALS.map((final) => initial + vowel + final)),
  );
  return codes.map((code, index) => [String.fromCharCode(FIRST_SYLLABLE_CODE + index), code, 1000]);
}

/**
 * Creates dictionary rows for single letters. Their weight is so low that librime uses them only if
 * no syllable fits.
 */
const createLetterRows = (codes: string[], characters: string): DictionaryRow[] =>
  codes.map((code, index) => [characters.charAt(index), code, 0.001]);
