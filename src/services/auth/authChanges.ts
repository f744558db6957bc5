import type { AuthInfo } from "../../foundation/native/stored/UserInfo";

/**
 * The current sign-in: null if the user is signed out, undefined until this app has read the user
 * record.
 */
let currentAuth: AuthInfo | null | undefined;
let authVersion = 0;
const listeners = new Set<() => void>();
const pendingResolvers = new Set<() => void>();

/**
 * Stores the sign-in from the user record that was just read. If it has changed, all work for the
 * previous sign-in becomes stale.
 */
export function updateAuth(auth: AuthInfo | null): void {
  const previousAuth = currentAuth;
  currentAuth = auth;
  if (previousAuth !== undefined && previousAuth?.refresh_token !== auth?.refresh_token)
    invalidateAuth();
}

/** Makes all work for the current sign-in stale, and notifies the listeners. */
export function invalidateAuth(): void {
  authVersion++;
  for (const listener of [...listeners, ...pendingResolvers]) listener();
  pendingResolvers.clear();
}

/** Calls `listener` after each sign-in and sign-out that this app notices. */
export function onAuthChange(listener: () => void): void {
  listeners.add(listener);
}

/** Resolves at the next sign-in or sign-out. */
export const waitForAuthChange = (): Promise<void> =>
  new Promise((resolve) => pendingResolvers.add(resolve));

/**
 * The sign-in that this app last read; null if the user is signed out. Listeners of `onAuthChange`
 * use it, because reading the storage again could fail or return the previous user.
 */
export const getCurrentAuth = (): AuthInfo | null => currentAuth ?? null;

/** Returns a number that changes with each sign-in and sign-out. */
export const getAuthVersion = (): number => authVersion;

/**
 * Returns a function that tells whether the sign-in is still the same. Code that works for the
 * signed-in user calls it after each `await`, and stops when it returns false.
 */
export function createAuthGuard(): () => boolean {
  const initialVersion = authVersion;
  return () => initialVersion === authVersion;
}

/**
 * Whether data of this user may be shown now. True for all users until this app has read who is
 * signed in.
 */
export const isCurrentUser = (userId: string | null): boolean =>
  currentAuth === undefined || (currentAuth?.user_id ?? null) === userId;
