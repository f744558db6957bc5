import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";

const STORAGE_KEY = "sign-in-unfinished";

/**
 * The progress of the current user's sign-in. It is stored, because the app may be closed during a
 * sign-in: `resumeSignIn()` then continues it.
 */
export const signInProgress = {
  /** The user's ID if unverified, `true` if verified, and null if the sign-in is finished. */
  read: () => localStorageService.getItem(STORAGE_KEY),

  /** Only the link says who the user is; the server hasn't confirmed it. */
  setUnverified: (userId: string) =>
    withRetries(() => localStorageService.setItem(STORAGE_KEY, userId)),

  /** The server has confirmed who the user is, but their account data hasn't been applied yet. */
  setVerified: () => withRetries(() => localStorageService.setItem(STORAGE_KEY, true)),

  setFinished: () => withRetries(() => localStorageService.removeItem(STORAGE_KEY)),
};
