/** Of what is wider than most, as shares of the font's size. */
const WIDTHS: [RegExp, number][] = [
  [/[ЩШЮЖ‰]/, 1.08],
  [/[\u1100-\u11ff\u2e80-\uff60\uffe0-\uffef@…ÆŒ☆щ]/, 1],
  [/[МФЫмшжфыюWMmwæœ—%≈≠≡]/, 0.9],
];
const CAPITAL = 0.72;
const USUAL = 0.62;

/** So that no letter touches the edge. */
const SHARE = 0.95;
const SHARE_OF_MANY = 0.88;

const widthOf = (character: string): number =>
  WIDTHS.find(([characters]) => characters.test(character))?.[1] ??
  (character === character.toLowerCase() ? USUAL : CAPITAL);

/** The size at which a label finds room on its key. */
export function fitLabel(text: string, size: number, room: number): number {
  const width = [...text].reduce((sum, character) => sum + widthOf(character), 0);
  return Math.min(size, (room * (width > 1.2 ? SHARE_OF_MANY : SHARE)) / width);
}
