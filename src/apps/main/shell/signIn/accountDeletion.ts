import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { isTokenAccepted } from "../../../../services/account/requests/isTokenAccepted";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { routeQueue } from "../routing/routeQueue";
import { addScheduledDeletion, deleteScheduledData, tryWithRetries } from "./scheduledDeletions";

interface PendingDeletion {
  /** The credentials are kept here because they are stored nowhere else after a sign-out. */
  auth: AuthInfo;
  /** Whether the deletion request is still in flight. */
  isInFlight: boolean;
}

/** Account deletions that the server hasn't confirmed, by user ID. */
const pendingDeletions = new Map<string, PendingDeletion>();

/**
 * Runs and tracks the request that deletes the account. The user has agreed to lose their data on
 * this device, so signing out during the request also deletes it, whatever the server responds.
 */
export async function trackAccountDeletion<Result>(request: () => Promise<Result>) {
  const auth = await readCurrentAuth();
  if (!auth) return { response: await request() };
  const userId = auth.user_id;
  const pendingDeletion = { auth, isInFlight: true };
  pendingDeletions.set(userId, pendingDeletion);
  await tryWithRetries(() => localStorageService.setItem("closing-account", userId));
  try {
    return { userId, response: await request() };
  } finally {
    pendingDeletion.isInFlight = false;
  }
}

export const isDeletionInFlight = (userId: string): boolean =>
  pendingDeletions.get(userId)?.isInFlight ?? false;

/**
 * Checks whether accounts still exist whose deletion the server hasn't confirmed. If an account is
 * gone, its local data is deleted. If it still exists, its deletion is no longer pending:
 * otherwise, the user would lose their dictations when their session expires, perhaps months later.
 */
export async function checkAccountDeletion(): Promise<void> {
  const auth = await readPendingDeletionAuth();
  if (auth && !isDeletionInFlight(auth.user_id)) {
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
  // The user may have requested the deletion again in the meantime.
  if (isAccepted && !isDeletionInFlight(auth.user_id)) await removePendingDeletion(auth.user_id);
}

/** Leaves the stored ID if it belongs to another user who has requested a deletion since. */
async function removePendingDeletion(userId: string): Promise<void> {
  pendingDeletions.delete(userId);
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** Returns the current sign-in if the deletion of its account is pending. */
async function readPendingDeletionAuth(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readCurrentAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readCurrentAuth = async () => (await withRetries(readUserInfo))?.auth;

/**
 * Called when the server rejects the current user's credentials. If the deletion of their account
 * is pending, the rejection confirms it, so their local data must be deleted, too.
 */
export async function scheduleDeletionOnRejection(): Promise<void> {
  const auth = await readPendingDeletionAuth();
  if (auth) await scheduleDeletion(auth.user_id);
}

/**
 * Schedules the deletion of a user's local data, whether or not the server confirms that the
 * account is deleted.
 */
export async function scheduleDeletion(userId: string): Promise<void> {
  await addScheduledDeletion(userId);
  await tryRemovePendingDeletion(userId);
}

export const tryRemovePendingDeletion = (userId: string): Promise<void> =>
  tryWithRetries(() => removePendingDeletion(userId));

/**
 * Deletes the local data of an account that the server has deleted. Runs in the `routeQueue`,
 * because another user may be signing in, and must not lose any data.
 */
export const deleteAccountData = (userId: string): Promise<void> =>
  routeQueue.run(async () => {
    await scheduleDeletion(userId);
    await deleteScheduledData();
  });
