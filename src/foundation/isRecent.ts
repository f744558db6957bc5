/**
 * Whether a stored time lies less than so many milliseconds back. One that is still to
 * come was written by a clock that was wrong, and tells nothing.
 */
export function isRecent(timestamp: number, maxAgeMs: number): boolean {
  const ageMs = Date.now() - timestamp;
  return ageMs >= 0 && ageMs < maxAgeMs;
}
