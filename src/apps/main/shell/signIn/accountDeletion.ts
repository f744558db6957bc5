import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { isTokenAccepted } from "../../../../services/account/requests/isTokenAccepted";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { routeQueue } from "../routing/routeQueue";
import {
  addScheduledDeletion,
  deleteScheduledData,
  retryOrReportFailure,
} from "./scheduledDeletions";

interface PendingDeletion {
  /**
   * The user's credentials. They are kept here, because signing out removes them from the storage.
   */
  auth: AuthInfo;
  /** Whether the deletion request is still in flight. */
  isInFlight: boolean;
}

/** Account deletions that the server hasn't confirmed yet, keyed by user ID. */
const pendingDeletions = new Map<string, PendingDeletion>();

/**
 * Runs the request that deletes the account, and marks the deletion as pending. If the user signs
 * out before the server responds, their local data is deleted in any case, because they have agreed
 * to lose it.
 */
export async function requestAccountDeletion<Result>(request: () => Promise<Result>) {
  const auth = await readCurrentAuth();
  if (!auth) return { response: await request() };
  const userId = auth.user_id;
  const pendingDeletion = { auth, isInFlight: true };
  pendingDeletions.set(userId, pendingDeletion);
  await retryOrReportFailure(() => localStorageService.setItem("closing-account", userId));
  try {
    return { userId, response: await request() };
  } finally {
    pendingDeletion.isInFlight = false;
  }
}

export const isAccountDeletionInFlight = (userId: string): boolean =>
  pendingDeletions.get(userId)?.isInFlight ?? false;

/**
 * Asks the server whether accounts with a pending deletion still exist, and deletes the local data
 * of those that don't. If an account still exists, its deletion is no longer pending. Otherwise,
 * the app would later mistake an expired session for a deleted account, and delete the user's
 * dictations.
 */
export async function checkPendingAccountDeletions(): Promise<void> {
  const auth = await readPendingDeletionAuth();
  if (auth && !isAccountDeletionInFlight(auth.user_id)) {
    pendingDeletions.set(auth.user_id, { auth, isInFlight: false });
  }
  await Promise.all(
    [...pendingDeletions.values()]
      .filter(({ isInFlight }) => !isInFlight)
      .map(resolvePendingDeletion),
  );
}

async function resolvePendingDeletion({ auth }: PendingDeletion): Promise<void> {
  const isAccepted = await isTokenAccepted(auth);
  if (isAccepted === false) await deleteAccountData(auth.user_id);
  // The user may have requested the deletion again in the meantime. It then stays pending.
  if (isAccepted && !isAccountDeletionInFlight(auth.user_id))
    await removePendingDeletion(auth.user_id);
}

/**
 * Marks a user's account deletion as no longer pending. Keeps the stored ID if it belongs to
 * another user who has requested a deletion in the meantime.
 */
async function removePendingDeletion(userId: string): Promise<void> {
  pendingDeletions.delete(userId);
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** Returns the signed-in user's credentials if the deletion of their account is pending. */
async function readPendingDeletionAuth(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readCurrentAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readCurrentAuth = async () => (await withRetries(readUserInfo))?.auth;

/**
 * Call this when the server rejects the current user's credentials. If the deletion of their
 * account is pending, the rejection means that the account no longer exists. Their local data must
 * then be deleted, too.
 */
export async function scheduleDataDeletionIfAccountDeleted(): Promise<void> {
  const auth = await readPendingDeletionAuth();
  if (auth) await scheduleUserDataDeletion(auth.user_id);
}

/**
 * Schedules the deletion of a user's local data after the server has deleted their account, and
 * marks the account deletion as no longer pending.
 */
async function scheduleUserDataDeletion(userId: string): Promise<void> {
  await addScheduledDeletion(userId);
  await tryRemovePendingDeletion(userId);
}

export const tryRemovePendingDeletion = (userId: string): Promise<void> =>
  retryOrReportFailure(() => removePendingDeletion(userId));

/**
 * Deletes the local data of an account that the server has deleted. Runs in the `routeQueue`, so
 * that it never runs while another user is signing in. Otherwise, it could delete their data.
 */
export const deleteAccountData = (userId: string): Promise<void> =>
  routeQueue.run(async () => {
    await scheduleUserDataDeletion(userId);
    await deleteScheduledData();
  });
