/** The credential of who is signed in, null for nobody; undefined until this app has looked. */
let current: string | null | undefined;
let changes = 0;
const listeners = new Set<() => void>();

/** For whoever reads the user record. */
export function noticePerson(credential: string | null): void {
  const before = current;
  current = credential;
  if (before !== undefined && before !== credential) forgetPerson();
}

/** From now on nothing that was begun for the last person counts. */
export function forgetPerson(): void {
  changes++;
  for (const listener of listeners) listener();
}

/** Runs when this app learns that somebody has signed out, or that another one has signed in. */
export function onPersonChange(listener: () => void): void {
  listeners.add(listener);
}

/** Another number for each person, whoever they are. */
export const currentPerson = (): number => changes;

/**
 * Whoever works for the person who is signed in asks this after each wait, and
 * goes no further once it says no.
 */
export function untilPersonChanges(): () => boolean {
  const before = changes;
  return () => before === changes;
}
