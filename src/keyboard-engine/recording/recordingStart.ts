/**
 * Numbers the starts that the keyboard asks for. Between the finger and the
 * microphone lie several waits, and in any of them the user may change their mind.
 */
let latest = 0;

/** Returns whether this start is still wanted. */
export function beginStart(): () => boolean {
  const own = ++latest;
  return () => own === latest;
}

export function voidStart(): void {
  latest++;
}
