import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { isTokenAccepted } from "../../../../services/account/requests/isTokenAccepted";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { routeQueue } from "../routing/routeQueue";
import { addScheduledDeletion, deleteScheduledData, tryWithRetries } from "./scheduledDeletions";

interface PendingDeletion {
  /** Its person may have signed out: then it is stored nowhere else. */
  auth: AuthInfo;
  /** The request is still on its way. */
  isInFlight: boolean;
}

/** Of the accounts that the server was asked to close, those of which it is not known whether it has. */
const pendingDeletions = new Map<string, PendingDeletion>();

/**
 * For the request that closes the account. Its answer may get lost, and its person sign
 * out before: they have agreed to leave nothing here, and do so whatever the server says.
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
 * Whether the server still knows an account that it did not say to have closed. If
 * so, a session that ends months later must not take the dictations with it; if
 * not, the phone is cleared.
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
  // They may have asked once more meanwhile.
  if (isAccepted && !isDeletionInFlight(auth.user_id)) await removePendingDeletion(auth.user_id);
}

/** The next one may have asked for the same meanwhile. */
async function removePendingDeletion(userId: string): Promise<void> {
  pendingDeletions.delete(userId);
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** Who is signed in, when it is their account. */
async function readPendingDeletionAuth(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readCurrentAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readCurrentAuth = async () => (await withRetries(readUserInfo))?.auth;

/** For a credential that the server refuses. */
export async function scheduleDeletionOnRejection(): Promise<void> {
  const auth = await readPendingDeletionAuth();
  if (auth) await scheduleDeletion(auth.user_id);
}

/** Whatever the server says, their data goes once they are out. */
export async function scheduleDeletion(userId: string): Promise<void> {
  await addScheduledDeletion(userId);
  await tryRemovePendingDeletion(userId);
}

export const tryRemovePendingDeletion = (userId: string): Promise<void> =>
  tryWithRetries(() => removePendingDeletion(userId));

/**
 * Removes what the phone holds of an account that has just been closed. Its person may
 * have left, and the next one sign in at this moment: nothing of theirs may go with it.
 */
export const deleteAccountData = (userId: string): Promise<void> =>
  routeQueue.run(async () => {
    await scheduleDeletion(userId);
    await deleteScheduledData();
  });
