/** In milliseconds, as phones count it. */
const MAX_DOUBLE_TAP_DELAY_MS = 300;

let lastTapAt = Number.NEGATIVE_INFINITY;

/**
 * Two taps so close together mean one. And each comes twice: as a press, and as the
 * finger that is lifted over the button. The time is the touch's own: a busy phone may
 * hear of it much later. What a screen reader presses has none, and always counts.
 */
export function ignoreRepeatedTap(onTap: () => void, liftedAt = Number.NaN): void {
  if (liftedAt - lastTapAt < MAX_DOUBLE_TAP_DELAY_MS) return;
  lastTapAt = liftedAt;
  onTap();
}

/** Whoever has cancelled may begin again at once. */
export function forgetLastTap(): void {
  lastTapAt = Number.NEGATIVE_INFINITY;
}
