/** Size of the animation, without the margin around it. */
export const ANIMATION_SIZE = { width: 641, height: 312 };
export const ANIMATION_MARGIN = 24;

const CARD_INSETS = 32;
/**
 * Vertical spacing: the total space above and below the card, and the gap between the preview and
 * the card's footer.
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
 * Returns the height of the preview, based on the animation's aspect ratio. The height is limited,
 * so that the footer still fits on a short keyboard.
 */
export function getGuidePreviewHeight({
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
