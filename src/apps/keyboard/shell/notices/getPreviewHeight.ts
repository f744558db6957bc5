/** Of the animation, without the margin of 24 around it. */
export const ANIMATION_SIZE = { width: 641, height: 312 };
export const ANIMATION_MARGIN = 24;

const CARD_INSETS = 32;
/** Between the overlay's edge and the card, and within the card between preview and footer. */
const OVERLAY_INSETS = 18 + 2;
const FOOTER_GAP = 16;

interface GuideMeasurements {
  /** Heights and widths in whole points, 0 before the first layout. */
  overlayHeight: number;
  cardWidth: number;
  footerHeight: number;
}

/** Keeps the animation's shape on wide keyboards and leaves room for the footer on low ones. */
export function getPreviewHeight({
  overlayHeight,
  cardWidth,
  footerHeight,
}: GuideMeasurements): number {
  const totalMargin = 2 * ANIMATION_MARGIN;
  const animationWidth = Math.max(cardWidth - CARD_INSETS, 0) - totalMargin;
  const availableHeight = Math.max(
    overlayHeight - OVERLAY_INSETS - CARD_INSETS - footerHeight - FOOTER_GAP,
    0,
  );
  return Math.min(
    (animationWidth * ANIMATION_SIZE.height) / ANIMATION_SIZE.width + totalMargin,
    availableHeight,
  );
}
