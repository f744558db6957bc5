const FIRST_KANA_CODE = 0x3041;
const KANA = `${String.fromCharCode(...Array.from({ length: 83 }, (_, index) => FIRST_KANA_CODE + index))}ーゔ`;

/**
 * The keys that represent kana in librime: printable ASCII characters, because librime doesn't
 * accept kana as keys. Characters with a special meaning in librime's files are left out.
 */
const PRINTABLE_KEYS = String.fromCharCode(
  ...Array.from({ length: 94 }, (_, index) => 0x21 + index),
).replace(/[#'"\\]/g, "");

export const KANA_KEYS = PRINTABLE_KEYS.slice(0, KANA.length);

export const isKana = (text: string): boolean =>
  text !== "" && [...text].every((character) => KANA.includes(character));

export const kanaToKeys = (kana: string): string =>
  kana.replace(/./g, (character) => PRINTABLE_KEYS.charAt(KANA.indexOf(character)));

/** Converts librime's keys to kana. Other characters are returned unchanged. */
export const keysToKana = (keys: string): string =>
  keys.replace(/[!-~]/g, (key) => KANA.charAt(PRINTABLE_KEYS.indexOf(key)) || key);

/** Groups of kana that users can switch between: plain, voiced, half-voiced and small forms. */
const KANA_FORM_GROUPS =
  "あぁ いぃ うゔぅ えぇ おぉ かが きぎ くぐ けげ こご さざ しじ すず せぜ そぞ ただ ちぢ つっづ てで とど はばぱ ひびぴ ふぶぷ へべぺ ほぼぽ やゃ ゆゅ よょ わゎ".split(
    " ",
  );

/**
 * Returns the next form of a kana. After the last form, starts again with the first one. Kana
 * without other forms are returned unchanged.
 */
export function getNextKanaForm(kana: string): string {
  const forms = KANA_FORM_GROUPS.find((group) => group.includes(kana)) ?? kana;
  return forms.charAt((forms.indexOf(kana) + 1) % forms.length);
}
