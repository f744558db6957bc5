import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { userInfoService } from "../../../../services/account/userInfoService";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { readUserInfo } from "../../../../services/person/userInfo";
import { removeLeftovers } from "./leftovers";

/** Before the server is asked to close the account: its answer may get lost. */
export async function noteClosing(): Promise<string | undefined> {
  const userId = await readUserId();
  if (userId) await insist(() => localStorageService.setItem("closing-account", userId));
  return userId;
}

/**
 * Whether the server still knows an account that it did not say to have closed. If
 * so, a session that ends months later must not take the dictations with it; if
 * not, its refusal has the phone cleared.
 */
export async function settleClosing(): Promise<void> {
  const isAsked = await isClosing();
  if (isAsked && (await userInfoService.fetchUserInfo())) {
    await localStorageService.removeItem("closing-account");
  }
}

/** For a credential that the server refuses. */
export async function removeIfClosing(): Promise<void> {
  if (await isClosing()) await removeAccount();
}

async function isClosing(): Promise<boolean> {
  const userId = await localStorageService.getItem("closing-account");
  return userId !== null && userId === (await readUserId());
}

export const readUserId = async () => (await insist(readUserInfo))?.auth?.user_id;

const readClosed = async () => (await localStorageService.getItem("closed-accounts")) ?? [];

/** Removes what the phone holds of the account that has just been closed. */
export async function removeAccount(closed?: string): Promise<void> {
  const userId = closed ?? (await readUserId());
  if (!userId) return;
  await insist(async () => {
    await localStorageService.setItem("closed-accounts", [...(await readClosed()), userId]);
    await localStorageService.removeItem("closing-account");
  });
  await removeDataOf([userId]);
}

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
  for (const userId of closed) await voiceHistoryService.deleteHistoryOfUser(userId);
}
