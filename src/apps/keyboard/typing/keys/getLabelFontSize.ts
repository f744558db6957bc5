/** Widths of unusually wide characters, relative to the font size. */
const CHARACTER_WIDTHS: [RegExp, number][] = [
  [/[ЩШЮЖ‰]/, 1.08],
  [/[\u1100-\u11ff\u2e80-\uff60\uffe0-\uffef@…ÆŒ☆щ]/, 1],
  [/[МФЫмшжфыюWMmwæœ—%≈≠≡]/, 0.9],
];
const CAPITAL_LETTER_WIDTH = 0.72;
const DEFAULT_CHARACTER_WIDTH = 0.62;

/**
 * Maximum share of the available width that a label may fill, to keep it away from the key's edges.
 */
const MAX_FILL_RATIO = 0.95;
const MAX_LONG_LABEL_FILL_RATIO = 0.88;

const getCharacterWidth = (character: string): number =>
  CHARACTER_WIDTHS.find(([pattern]) => pattern.test(character))?.[1] ??
  (character === character.toLowerCase() ? DEFAULT_CHARACTER_WIDTH : CAPITAL_LETTER_WIDTH);

/**
 * Returns the largest font size at which the label fits into the available width, up to
 * `maxFontSize`.
 */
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
