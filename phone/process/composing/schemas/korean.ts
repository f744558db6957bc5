import type { DictionaryRow, Schema } from "./Schema";

// The keys of the two-set layout, in the order in which Unicode counts syllables.
const INITIALS = "r R s e E f a q Q t T d w W c z x v g".split(" ");
const VOWELS = "k o i O j p u P h hk ho hl y n nj np nl b m ml l".split(" ");
const FINALS = " r R rt s sw sg e f fr fa fq ft fx fv fg a q qt t T d w c z x v g".split(" ");
const FIRST_SYLLABLE = 0xac00;

const CONSONANT_LETTERS = "ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
const VOWEL_LETTERS = "ㅏㅐㅑㅒㅓㅔㅕㅖㅗㅘㅙㅚㅛㅜㅝㅞㅟㅠㅡㅢㅣ";

export const KOREAN: Schema = {
  id: "ko_KR_dubeolsik",
  translator: "script",
  speller: { alphabet: "abcdefghijklmnopqrstuvwxyzQWERTOP" },
  translation: { enable_completion: false },
  rows: () => [
    ...syllables(),
    ...letters(INITIALS, CONSONANT_LETTERS),
    ...letters(VOWELS, VOWEL_LETTERS),
  ],
  probe: ["gksrmf", "한글"],
};

function syllables(): DictionaryRow[] {
  const codes = INITIALS.flatMap((initial) =>
    VOWELS.flatMap((vowel) => FINALS.map((final) => initial + vowel + final)),
  );
  return codes.map((code, place) => [String.fromCharCode(FIRST_SYLLABLE + place), code, 1000]);
}

/** So light that they stand only where no syllable has room for them. */
const letters = (codes: string[], shown: string): DictionaryRow[] =>
  codes.map((code, place) => [shown.charAt(place), code, 0.001]);
