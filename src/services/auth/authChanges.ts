import type { AuthInfo } from "../../foundation/native/stored/UserInfo";

/**
 * Credentials of the signed-in user. Null if the user is signed out, undefined until this app has
 * read the user record.
 */
let currentAuth: AuthInfo | null | undefined;
let authVersion = 0;
const authChangeListeners = new Set<() => void>();
const authChangeResolvers = new Set<() => void>();

/**
 * Stores the credentials from the latest user record. If the user has signed in or out since the
 * last call, also calls `invalidateAuth()`.
 */
export function updateAuth(auth: AuthInfo | null): void {
  const previousAuth = currentAuth;
  currentAuth = auth;
  if (previousAuth !== undefined && previousAuth?.refresh_token !== auth?.refresh_token)
    invalidateAuth();
}

/** Invalidates all existing `createSameAuthCheck()` functions, and notifies the listeners. */
export function invalidateAuth(): void {
  authVersion++;
  for (const listener of [...authChangeListeners, ...authChangeResolvers]) listener();
  authChangeResolvers.clear();
}

/** Calls `listener` whenever this app detects a sign-in or sign-out. */
export function onAuthChange(listener: () => void): void {
  authChangeListeners.add(listener);
}

/** Resolves at the next sign-in or sign-out. */
export const waitForAuthChange = (): Promise<void> =>
  new Promise((resolve) => authChangeResolvers.add(resolve));

/**
 * Returns the signed-in user's credentials, or null. Listeners of `onAuthChange` should use this
 * function instead of reading the storage, because that could fail or return the previous user.
 */
export const getCurrentAuth = (): AuthInfo | null => currentAuth ?? null;

/** Returns a number that changes with each sign-in and sign-out. */
export const getAuthVersion = (): number => authVersion;

/**
 * Returns a function that checks whether the same user session is still active. Code that works for
 * the signed-in user should call it after each `await`, and stop if it returns false.
 */
export function createSameAuthCheck(): () => boolean {
  const initialVersion = authVersion;
  return () => initialVersion === authVersion;
}

/**
 * Whether this user's data may be shown. True for every user until this app has read who is signed
 * in.
 */
export const isCurrentUser = (userId: string | null): boolean =>
  currentAuth === undefined || (currentAuth?.user_id ?? null) === userId;
