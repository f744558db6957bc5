import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { isTokenAccepted } from "../../../../services/account/requests/isTokenAccepted";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { routeQueue } from "../firstRoute/routeQueue";
import { addScheduledDeletion, deleteScheduledData, note } from "./scheduledDeletions";

interface Closing {
  /** Its person may have signed out: then it is stored nowhere else. */
  auth: AuthInfo;
  /** The request is still on its way. */
  isUnderWay: boolean;
}

/** Of the accounts that the server was asked to close, those of which it is not known whether it has. */
const closings = new Map<string, Closing>();

/**
 * For the request that closes the account. Its answer may get lost, and its person sign
 * out before: they have agreed to leave nothing here, and do so whatever the server says.
 */
export async function trackAccountDeletion<Answer>(request: () => Promise<Answer>) {
  const auth = await readAuth();
  if (!auth) return { answer: await request() };
  const userId = auth.user_id;
  const closing = { auth, isUnderWay: true };
  closings.set(userId, closing);
  await note(() => localStorageService.setItem("closing-account", userId));
  try {
    return { userId, answer: await request() };
  } finally {
    closing.isUnderWay = false;
  }
}

export const isBeingClosed = (userId: string): boolean => closings.get(userId)?.isUnderWay ?? false;

/**
 * Whether the server still knows an account that it did not say to have closed. If
 * so, a session that ends months later must not take the dictations with it; if
 * not, the phone is cleared.
 */
export async function checkAccountDeletion(): Promise<void> {
  const auth = await findClosing();
  if (auth && !isBeingClosed(auth.user_id)) {
    closings.set(auth.user_id, { auth, isUnderWay: false });
  }
  await Promise.all([...closings.values()].filter(({ isUnderWay }) => !isUnderWay).map(settle));
}

async function settle({ auth }: Closing): Promise<void> {
  const isKnown = await isTokenAccepted(auth);
  if (isKnown === false) await deleteAccountData(auth.user_id);
  // They may have asked once more meanwhile.
  if (isKnown && !isBeingClosed(auth.user_id)) await forget(auth.user_id);
}

/** The next one may have asked for the same meanwhile. */
async function forget(userId: string): Promise<void> {
  closings.delete(userId);
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** Who is signed in, when it is their account. */
async function findClosing(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readAuth = async () => (await withRetries(readUserInfo))?.auth;

/** For a credential that the server refuses. */
export async function scheduleDeletionOnRejection(): Promise<void> {
  const auth = await findClosing();
  if (auth) await scheduleDeletion(auth.user_id);
}

/** Whatever the server says, their data goes once they are out. */
export async function scheduleDeletion(userId: string): Promise<void> {
  await addScheduledDeletion(userId);
  await forgetClosing(userId);
}

export const forgetClosing = (userId: string): Promise<void> => note(() => forget(userId));

/**
 * Removes what the phone holds of an account that has just been closed. Its person may
 * have left, and the next one sign in at this moment: nothing of theirs may go with it.
 */
export const deleteAccountData = (userId: string): Promise<void> =>
  routeQueue.run(async () => {
    await scheduleDeletion(userId);
    await deleteScheduledData();
  });
