/** Android's default time limit for the second tap of a double tap, in milliseconds. */
const MAX_DOUBLE_TAP_DELAY_MS = 300;

let lastTapAt = Number.NEGATIVE_INFINITY;

/**
 * Calls `onTap`, unless this is the second tap of a double tap. Also drops duplicates, because a
 * single tap may be reported twice: as a press and as a touch-up over the button. `liftedAt` is the
 * timestamp of the touch event, because a busy device may deliver events late. Presses by a screen
 * reader have no timestamp and always count.
 */
export function ignoreRepeatedTap(onTap: () => void, liftedAt = Number.NaN): void {
  if (liftedAt - lastTapAt < MAX_DOUBLE_TAP_DELAY_MS) return;
  lastTapAt = liftedAt;
  onTap();
}

/**
 * Allows the next tap to start a dictation immediately. Called when the user cancels a dictation.
 */
export function forgetLastTap(): void {
  lastTapAt = Number.NEGATIVE_INFINITY;
}
