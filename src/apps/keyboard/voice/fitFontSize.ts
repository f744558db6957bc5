/** Of the font's height, on the safe side. */
const LETTER_WIDTH = 0.55;

export const estimateTextWidth = (text: string, fontSize: number): number =>
  text.length * fontSize * LETTER_WIDTH;

/** Smaller for a long text: some languages need more room than the one that the layout was drawn in. */
export const fitFontSize = (text: string, fontSize: number, room: number): number =>
  Math.min(fontSize, room / estimateTextWidth(text, 1));
