/** Size of the animation, without the margin around it. */
export const ANIMATION_SIZE = { width: 641, height: 312 };
export const ANIMATION_MARGIN = 24;

const CARD_INSETS = 32;
/**
 * Vertical space between the overlay's edges and the card, and between the preview and the footer
 * of the card.
 */
const OVERLAY_INSETS = 18 + 2;
const FOOTER_GAP = 16;

interface GuideMeasurements {
  /** Measured sizes in whole points. They are 0 until the first layout. */
  overlayHeight: number;
  cardWidth: number;
  footerHeight: number;
}

/**
 * Returns the height of the preview. It preserves the aspect ratio of the animation, but leaves
 * enough space for the footer on a low keyboard.
 */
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
