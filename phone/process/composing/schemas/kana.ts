const FIRST_KANA_CODE = 0x3041;
const KANA = `${String.fromCharCode(...Array.from({ length: 83 }, (_, index) => FIRST_KANA_CODE + index))}ーゔ`;

/**
 * librime doesn't accept kana as keys, so each kana has a printable ASCII character instead. The
 * characters that are left out have a special meaning in librime's files.
 */
const PRINTABLE_KEYS = String.fromCharCode(
  ...Array.from({ length: 94 }, (_, index) => 0x21 + index),
).replace(/[#'"\\]/g, "");

export const KANA_KEYS = PRINTABLE_KEYS.slice(0, KANA.length);

export const isKana = (text: string): boolean =>
  text !== "" && [...text].every((character) => KANA.includes(character));

export const kanaToKeys = (kana: string): string =>
  kana.replace(/./g, (character) => PRINTABLE_KEYS.charAt(KANA.indexOf(character)));

/** Converts librime's keys to kana. Other characters stay as they are. */
export const keysToKana = (keys: string): string =>
  keys.replace(/[!-~]/g, (key) => KANA.charAt(PRINTABLE_KEYS.indexOf(key)) || key);

/** Groups of kana that are forms of the same one: plain, voiced, half-voiced and small. */
const KANA_FORMS =
  "あぁ いぃ うゔぅ えぇ おぉ かが きぎ くぐ けげ こご さざ しじ すず せぜ そぞ ただ ちぢ つっづ てで とど はばぱ ひびぴ ふぶぷ へべぺ ほぼぽ やゃ ゆゅ よょ わゎ".split(
    " ",
  );

/**
 * Returns the next form of a kana, and the first form after the last one. A kana without other
 * forms is returned unchanged.
 */
export function getNextKanaForm(kana: string): string {
  const forms = KANA_FORMS.find((group) => group.includes(kana)) ?? kana;
  return forms.charAt((forms.indexOf(kana) + 1) % forms.length);
}
