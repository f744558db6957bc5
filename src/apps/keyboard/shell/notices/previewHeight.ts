/** Of the animation, without the margin of 24 around it. */
export const GUIDE_SIZE = { width: 641, height: 312 };
export const GUIDE_MARGIN = 24;

const CARD_INSETS = 32;
/** Between the overlay's edge and the card, and within the card between preview and footer. */
const OVERLAY_INSETS = 18 + 2;
const FOOTER_GAP = 16;

interface Measured {
  /** Heights and widths in whole points, 0 before the first layout. */
  overlay: number;
  card: number;
  footer: number;
}

/** Keeps the animation's shape on wide keyboards and leaves room for the footer on low ones. */
export function previewHeight({ overlay, card, footer }: Measured): number {
  const margins = 2 * GUIDE_MARGIN;
  const width = Math.max(card - CARD_INSETS, 0) - margins;
  const room = Math.max(overlay - OVERLAY_INSETS - CARD_INSETS - footer - FOOTER_GAP, 0);
  return Math.min((width * GUIDE_SIZE.height) / GUIDE_SIZE.width + margins, room);
}
