import type { AuthInfo } from "../../foundation/native/stored/UserInfo";

/** Null while nobody is signed in, undefined until this app has looked. */
let currentAuth: AuthInfo | null | undefined;
let authVersion = 0;
const listeners = new Set<() => void>();
const pendingResolvers = new Set<() => void>();

/** For whoever reads the user record. */
export function updateAuth(auth: AuthInfo | null): void {
  const previousAuth = currentAuth;
  currentAuth = auth;
  if (previousAuth !== undefined && previousAuth?.refresh_token !== auth?.refresh_token)
    invalidateAuth();
}

/** From now on nothing that was begun for the last person counts. */
export function invalidateAuth(): void {
  authVersion++;
  for (const listener of [...listeners, ...pendingResolvers]) listener();
  pendingResolvers.clear();
}

/** Runs when this app learns that somebody has signed out, or that another one has signed in. */
export function onAuthChange(listener: () => void): void {
  listeners.add(listener);
}

/** Once, for whoever waits for something that only they need. */
export const waitForAuthChange = (): Promise<void> =>
  new Promise((resolve) => pendingResolvers.add(resolve));

/** For whoever hears of a change: what they would read may be the last person's, or fail. */
export const getCurrentAuth = (): AuthInfo | null => currentAuth ?? null;

/** Another number for each person, whoever they are. */
export const getAuthVersion = (): number => authVersion;

/**
 * Whoever works for the person who is signed in asks this after each wait, and
 * goes no further once it says no.
 */
export function createAuthGuard(): () => boolean {
  const initialVersion = authVersion;
  return () => initialVersion === authVersion;
}

/** Whether what belongs to this user may be seen now. */
export const isCurrentUser = (userId: string | null): boolean =>
  currentAuth === undefined || (currentAuth?.user_id ?? null) === userId;
