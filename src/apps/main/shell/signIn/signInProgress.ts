import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";

const STORAGE_KEY = "sign-in-unfinished";

/**
 * Stores the progress of the current sign-in. If the app is killed during a sign-in,
 * `resumeSignIn()` continues from there.
 */
export const signInProgress = {
  /**
   * Returns the user's ID while the server hasn't verified the user, `true` once it has, and null
   * if no sign-in is in progress.
   */
  read: () => localStorageService.getItem(STORAGE_KEY),

  /** The user ID comes from the sign-in link, and the server hasn't confirmed it yet. */
  setUnverified: (userId: string) =>
    withRetries(() => localStorageService.setItem(STORAGE_KEY, userId)),

  /** The server has confirmed the user ID, but the account data hasn't been applied yet. */
  setVerified: () => withRetries(() => localStorageService.setItem(STORAGE_KEY, true)),

  setFinished: () => withRetries(() => localStorageService.removeItem(STORAGE_KEY)),
};
