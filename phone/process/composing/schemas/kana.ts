const FIRST_KANA = 0x3041;
const KANA = `${String.fromCharCode(...Array.from({ length: 83 }, (_, place) => FIRST_KANA + place))}ーゔ`;

/** librime takes no kana, so each one has a printable character; these have a meaning of their own in its files. */
const KEYS = String.fromCharCode(...Array.from({ length: 94 }, (_, place) => 0x21 + place)).replace(
  /[#'"\\]/g,
  "",
);

export const KANA_KEYS = KEYS.slice(0, KANA.length);

export const isKana = (text: string): boolean =>
  text !== "" && [...text].every((character) => KANA.includes(character));

export const toKeys = (kana: string): string =>
  kana.replace(/./g, (character) => KEYS.charAt(KANA.indexOf(character)));

/** What is no key stays as it is. */
export const toKana = (keys: string): string =>
  keys.replace(/[!-~]/g, (key) => KANA.charAt(KEYS.indexOf(key)) || key);

/** The forms of one sound: plain, voiced, half-voiced and small. */
const FORMS =
  "あぁ いぃ うゔぅ えぇ おぉ かが きぎ くぐ けげ こご さざ しじ すず せぜ そぞ ただ ちぢ つっづ てで とど はばぱ ひびぴ ふぶぷ へべぺ ほぼぽ やゃ ゆゅ よょ わゎ".split(
    " ",
  );

/** The next form of a kana, in a ring; the kana itself when it has no other. */
export function nextForm(kana: string): string {
  const forms = FORMS.find((each) => each.includes(kana)) ?? kana;
  return forms.charAt((forms.indexOf(kana) + 1) % forms.length);
}
