import type { AuthInfo } from "../../foundation/native/stored/UserInfo";

/** Null while nobody is signed in, undefined until this app has looked. */
let current: AuthInfo | null | undefined;
let changes = 0;
const listeners = new Set<() => void>();
const waiting = new Set<() => void>();

/** For whoever reads the user record. */
export function noticePerson(auth: AuthInfo | null): void {
  const before = current;
  current = auth;
  if (before !== undefined && before?.refresh_token !== auth?.refresh_token) forgetPerson();
}

/** From now on nothing that was begun for the last person counts. */
export function forgetPerson(): void {
  changes++;
  for (const listener of [...listeners, ...waiting]) listener();
  waiting.clear();
}

/** Runs when this app learns that somebody has signed out, or that another one has signed in. */
export function onPersonChange(listener: () => void): void {
  listeners.add(listener);
}

/** Once, for whoever waits for something that only they need. */
export const personChange = (): Promise<void> => new Promise((resolve) => waiting.add(resolve));

/** For whoever hears of a change: what they would read may be the last person's, or fail. */
export const currentAuth = (): AuthInfo | null => current ?? null;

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

/** Whether what belongs to this user may be seen now. */
export const isOfPerson = (userId: string | null): boolean =>
  current === undefined || (current?.user_id ?? null) === userId;
