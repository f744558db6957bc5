/**
 * Whether a stored time lies less than so many milliseconds back. One that is still to
 * come was written by a clock that was wrong, and tells nothing.
 */
export function isRecent(time: number, duration: number): boolean {
  const age = Date.now() - time;
  return age >= 0 && age < duration;
}
