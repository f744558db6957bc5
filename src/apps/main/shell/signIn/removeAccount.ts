import { reportFailure } from "../../../../foundation/errorReporting";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { isAccountKnown } from "../../../../services/account/requests/isAccountKnown";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { readUserInfo } from "../../../../services/person/userInfo";
import { decisions } from "../firstRoute/decisions";
import { removeLeftovers } from "./leftovers";

/**
 * Who has asked for their account to be closed, until the answer is known. They may
 * sign out before, and then their credential is stored nowhere.
 */
const asking = new Map<string, AuthInfo>();

/** Before the server is asked to close the account: its answer may get lost. */
export async function noteClosing(): Promise<string | undefined> {
  const auth = await readAuth();
  if (!auth) return undefined;
  asking.set(auth.user_id, auth);
  await note(() => localStorageService.setItem("closing-account", auth.user_id));
  return auth.user_id;
}

/**
 * Whether the server still knows an account that it did not say to have closed. If
 * so, a session that ends months later must not take the dictations with it; if
 * not, the phone is cleared.
 */
export async function settleClosing(): Promise<void> {
  const current = await findClosing();
  if (current) asking.set(current.user_id, current);
  await Promise.all([...asking.values()].map(settle));
}

async function settle(auth: AuthInfo): Promise<void> {
  const isKnown = await isAccountKnown(auth);
  if (isKnown === false) await removeClosed(auth.user_id);
  if (!isKnown) return;
  asking.delete(auth.user_id);
  await forgetClosing(auth.user_id);
}

/** The next one may have asked for the same meanwhile. */
async function forgetClosing(userId: string): Promise<void> {
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** For a credential that the server refuses. */
export async function removeIfClosing(): Promise<void> {
  const auth = await findClosing();
  if (auth) await removeAccount(auth.user_id);
}

/** Who is signed in, when it is their account. */
async function findClosing(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readAuth = async () => (await insist(readUserInfo))?.auth;

export const readUserId = async () => (await readAuth())?.user_id;

const readClosed = async () => (await localStorageService.getItem("closed-accounts")) ?? [];

/**
 * Removes what the phone holds of an account that has just been closed. Its person may
 * have left, and the next one sign in at this moment: nothing of theirs may go with it.
 */
export const removeClosed = (userId: string): Promise<void> =>
  decisions.run(() => removeAccount(userId));

async function removeAccount(userId: string): Promise<void> {
  asking.delete(userId);
  await note(async () => {
    await localStorageService.setItem("closed-accounts", [...(await readClosed()), userId]);
    await forgetClosing(userId);
  });
  await removeDataOf([userId]);
}

/** A phone that has no room even for that can still be cleared, as long as this app runs. */
const note = (write: () => Promise<void>): Promise<void> =>
  insist(write).catch((error) => reportFailure("[AUTH] Nobody would know of it later:", error));

/**
 * At the next start: the app may have been killed in the middle, and the keyboard
 * may have ended a dictation after that.
 */
export async function finishRemovals(): Promise<void> {
  const closed = await readClosed();
  if (closed.length === 0) return;
  await removeDataOf(closed);
  await localStorageService.removeItem("closed-accounts");
}

async function removeDataOf(closed: string[]): Promise<void> {
  // First: they take the most room, and what comes last may need some.
  for (const userId of closed) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older versions did not note whose the records are.
  const owner = (await localStorageService.getItem("last-user-id")) ?? (await readUserId());
  if (!owner || closed.includes(owner)) {
    await removeLeftovers();
    await localStorageService.removeItem("last-user-id");
  }
  await appSettingService.updateAppSettings(({ historyDurationByUser = {}, ...settings }) => ({
    ...settings,
    historyDurationByUser: Object.fromEntries(
      Object.entries(historyDurationByUser).filter(([userId]) => !closed.includes(userId)),
    ),
  }));
}
