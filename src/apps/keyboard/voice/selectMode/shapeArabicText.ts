const ARABIC_PATTERN = /[\u0600-\u06ff]/;

/**
 * Of each Arabic letter the shapes that Unicode has of its own: alone, after a letter
 * that joins it, before one, and between two. Some join none after them.
 */
const LETTER_FORMS = new Map<string, string[]>();

/** With the first word that needs them: most keyboards start and never draw one. */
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

/** Lam and alef are written as one. */
const LETTER_PATTERN = /ل[آأإا]|./gu;

/** For drawings: a phone puts their letters down one by one, and would join none. */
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
