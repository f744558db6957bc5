const ARABIC_PATTERN = /[\u0600-\u06ff]/;

/**
 * Unicode's presentation forms of each Arabic letter, in this order: isolated, final, initial,
 * medial. Letters that never join the following letter have at most the first two.
 */
const LETTER_FORMS = new Map<string, string[]>();

/**
 * Fills `LETTER_FORMS`. Called when the first Arabic text is displayed, because most users never
 * need these forms.
 */
function loadLetterForms(): void {
  for (const [firstCode, lastCode] of [
    [0xfe80, 0xfefc],
    [0xfb50, 0xfbff],
  ] as const) {
    for (let code = firstCode; code <= lastCode; code++) {
      const form = String.fromCharCode(code);
      const letter = form.normalize("NFKC");
      LETTER_FORMS.set(letter, [...(LETTER_FORMS.get(letter) ?? []), form]);
    }
  }
}

/**
 * Matches single letters. Lam followed by alef counts as one letter, because the two are written as
 * a single character.
 */
const LETTER_PATTERN = /ل[آأإا]|./gu;

/**
 * Replaces Arabic letters with their joined forms for use in an SVG, because devices render SVG
 * text letter by letter without joining them.
 */
export function shapeArabicText(text: string): string {
  if (!ARABIC_PATTERN.test(text)) return text;
  if (LETTER_FORMS.size === 0) loadLetterForms();
  const letters = text.match(LETTER_PATTERN) ?? [];
  const formsOfLetters = letters.map((letter) => LETTER_FORMS.get(letter) ?? []);
  return letters
    .map((letter, index) => {
      const forms = formsOfLetters[index] ?? [];
      const joinsPrevious = forms.length > 1 && formsOfLetters[index - 1]?.length === 4;
      const joinsNext = forms.length === 4 && (formsOfLetters[index + 1]?.length ?? 0) > 1;
      return forms[(joinsPrevious ? 1 : 0) + (joinsNext ? 2 : 0)] ?? letter;
    })
    .join("");
}
