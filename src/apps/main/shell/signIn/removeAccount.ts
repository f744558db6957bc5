import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { readUserInfo } from "../../../../services/person/userInfo";
import { removeLeftovers } from "./leftovers";

/** The names of what people have shared from their history. */
const SHARED_COPY = /^(Talvoran-audio-|share_temp)/;

const readClosed = async () => (await localStorageService.getItem("closed-accounts")) ?? [];

/** Removes what the phone holds of the account that has just been closed. */
export async function removeAccount(): Promise<void> {
  const userId = (await insist(readUserInfo))?.auth?.user_id;
  if (!userId) return;
  await insist(async () => {
    await localStorageService.setItem("closed-accounts", [...(await readClosed()), userId]);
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
  const lastUserId = await localStorageService.getItem("last-user-id");
  if (lastUserId !== null && closed.includes(lastUserId)) {
    await removeLeftovers();
    await localStorageService.removeItem("last-user-id");
  }
  for (const userId of closed) await voiceHistoryService.deleteHistoryOfUser(userId);
  await removeSharedCopies();
}

async function removeSharedCopies(): Promise<void> {
  const { temporary } = FileSystemModule.getConstants();
  if (!(await FileSystemModule.exists(temporary))) return;
  for (const { name, path } of await FileSystemModule.list(temporary)) {
    if (SHARED_COPY.test(name)) await FileSystemModule.remove(path);
  }
}
