/** In milliseconds, as phones count it. */
const DOUBLE_TAP = 300;

let last = Number.NEGATIVE_INFINITY;

/**
 * Two taps so close together mean one. And each comes twice: as a press, and as the
 * finger that is lifted over the button.
 */
export function oncePerTap(act: () => void): void {
  const now = performance.now();
  if (now - last < DOUBLE_TAP) return;
  last = now;
  act();
}

/** Whoever has cancelled may begin again at once. */
export function forgetLastTap(): void {
  last = Number.NEGATIVE_INFINITY;
}
