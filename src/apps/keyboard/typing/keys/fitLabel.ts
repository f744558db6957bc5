/** Widths of characters as shares of their size, in the fonts that phones have. */
const WIDTHS: [RegExp, number][] = [
  [/[\u1100-\u11ff\u2e80-\uff60\uffe0-\uffef]/, 1],
  [/[@%№…—ШЩЫЮЖФМшщWMÆŒ]/, 0.97],
  [/[\p{Lu}ыюжфмmwæœ&+=<>~^«»]/u, 0.74],
];
const USUAL = 0.6;

const widthOf = (character: string): number =>
  WIDTHS.find(([characters]) => characters.test(character))?.[1] ?? USUAL;

/** The size at which a label finds room on its key. */
export function fitLabel(text: string, size: number, room: number): number {
  const width = [...text].reduce((sum, character) => sum + widthOf(character), 0);
  return Math.min(size, room / width);
}
