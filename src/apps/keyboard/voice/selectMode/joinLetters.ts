const ARABIC = /[\u0600-\u06ff]/;

/**
 * Of each Arabic letter the shapes that Unicode has of its own: alone, after a letter
 * that joins it, before one, and between two. Some join none after them.
 */
const SHAPES = new Map<string, string[]>();

/** With the first word that needs them: most keyboards start and never draw one. */
function findShapes(): void {
  for (const [first, last] of [
    [0xfe80, 0xfefc],
    [0xfb50, 0xfbff],
  ] as const) {
    for (let code = first; code <= last; code++) {
      const shape = String.fromCharCode(code);
      const letter = shape.normalize("NFKC");
      SHAPES.set(letter, [...(SHAPES.get(letter) ?? []), shape]);
    }
  }
}

/** Lam and alef are written as one. */
const LETTERS = /ل[آأإا]|./gu;

/** For drawings: a phone puts their letters down one by one, and would join none. */
export function joinLetters(text: string): string {
  if (!ARABIC.test(text)) return text;
  if (SHAPES.size === 0) findShapes();
  const letters = text.match(LETTERS) ?? [];
  const shapes = letters.map((letter) => SHAPES.get(letter) ?? []);
  return letters
    .map((letter, place) => {
      const own = shapes[place] ?? [];
      const isJoined = own.length > 1 && shapes[place - 1]?.length === 4;
      const joins = own.length === 4 && (shapes[place + 1]?.length ?? 0) > 1;
      return own[(isJoined ? 1 : 0) + (joins ? 2 : 0)] ?? letter;
    })
    .join("");
}
