/** In milliseconds, as phones count it. */
const DOUBLE_TAP = 300;

let last = Number.NEGATIVE_INFINITY;

/**
 * Two taps so close together mean one. And each comes twice: as a press, and as the
 * finger that is lifted over the button. The time is the touch's own: a busy phone may
 * hear of it much later. What a screen reader presses has none, and always counts.
 */
export function ignoreRepeatedTap(act: () => void, liftedAt = Number.NaN): void {
  if (liftedAt - last < DOUBLE_TAP) return;
  last = liftedAt;
  act();
}

/** Whoever has cancelled may begin again at once. */
export function forgetLastTap(): void {
  last = Number.NEGATIVE_INFINITY;
}
