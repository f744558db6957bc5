import type { AuthInfo } from "../../foundation/native/stored/UserInfo";

/** Null while nobody is signed in, undefined until this app has looked. */
let current: AuthInfo | null | undefined;
let changes = 0;
const listeners = new Set<() => void>();
const waiting = new Set<() => void>();

/** For whoever reads the user record. */
export function updateAuth(auth: AuthInfo | null): void {
  const before = current;
  current = auth;
  if (before !== undefined && before?.refresh_token !== auth?.refresh_token) invalidateAuth();
}

/** From now on nothing that was begun for the last person counts. */
export function invalidateAuth(): void {
  changes++;
  for (const listener of [...listeners, ...waiting]) listener();
  waiting.clear();
}

/** Runs when this app learns that somebody has signed out, or that another one has signed in. */
export function onAuthChange(listener: () => void): void {
  listeners.add(listener);
}

/** Once, for whoever waits for something that only they need. */
export const nextAuthChange = (): Promise<void> => new Promise((resolve) => waiting.add(resolve));

/** For whoever hears of a change: what they would read may be the last person's, or fail. */
export const currentAuth = (): AuthInfo | null => current ?? null;

/** Another number for each person, whoever they are. */
export const getAuthVersion = (): number => changes;

/**
 * Whoever works for the person who is signed in asks this after each wait, and
 * goes no further once it says no.
 */
export function createAuthGuard(): () => boolean {
  const before = changes;
  return () => before === changes;
}

/** Whether what belongs to this user may be seen now. */
export const isCurrentUser = (userId: string | null): boolean =>
  current === undefined || (current?.user_id ?? null) === userId;
