/** Of what is wider than most, as shares of the font's size. */
const CHARACTER_WIDTHS: [RegExp, number][] = [
  [/[ЩШЮЖ‰]/, 1.08],
  [/[\u1100-\u11ff\u2e80-\uff60\uffe0-\uffef@…ÆŒ☆щ]/, 1],
  [/[МФЫмшжфыюWMmwæœ—%≈≠≡]/, 0.9],
];
const CAPITAL_LETTER_WIDTH = 0.72;
const DEFAULT_CHARACTER_WIDTH = 0.62;

/** So that no letter touches the edge. */
const MAX_FILL_RATIO = 0.95;
const MAX_LONG_LABEL_FILL_RATIO = 0.88;

const getCharacterWidth = (character: string): number =>
  CHARACTER_WIDTHS.find(([pattern]) => pattern.test(character))?.[1] ??
  (character === character.toLowerCase() ? DEFAULT_CHARACTER_WIDTH : CAPITAL_LETTER_WIDTH);

/** The size at which a label finds room on its key. */
export function getLabelFontSize(
  text: string,
  maxFontSize: number,
  availableWidth: number,
): number {
  const width = [...text].reduce((sum, character) => sum + getCharacterWidth(character), 0);
  return Math.min(
    maxFontSize,
    (availableWidth * (width > 1.2 ? MAX_LONG_LABEL_FILL_RATIO : MAX_FILL_RATIO)) / width,
  );
}
