import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { readUserInfo } from "../../../../services/account/userInfo";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { removeLeftovers } from "./leftovers";

/** The names of what people have shared from their history. */
const SHARED_COPY = /^(Talvoran-audio-|share_temp)/;

/** Removes what the phone holds of the account that has just been closed. */
export async function removeAccount(): Promise<void> {
  const userId = (await readUserInfo())?.auth?.user_id;
  if (!userId) return;
  const closed = (await localStorageService.getItem("closed-accounts")) ?? [];
  await localStorageService.setItem("closed-accounts", [...closed, userId]);
  await finishRemovals();
}

/** Also at the next start, when the app was killed in the middle. */
export async function finishRemovals(): Promise<void> {
  const closed = (await localStorageService.getItem("closed-accounts")) ?? [];
  if (closed.length === 0) return;
  const lastUserId = await localStorageService.getItem("last-user-id");
  if (lastUserId !== null && closed.includes(lastUserId)) {
    await removeLeftovers();
    await localStorageService.removeItem("last-user-id");
  }
  for (const userId of closed) await voiceHistoryService.deleteHistoryOfUser(userId);
  await removeSharedCopies();
  await localStorageService.removeItem("closed-accounts");
}

async function removeSharedCopies(): Promise<void> {
  const { temporary } = FileSystemModule.getConstants();
  if (!(await FileSystemModule.exists(temporary))) return;
  for (const { name, path } of await FileSystemModule.list(temporary)) {
    if (SHARED_COPY.test(name)) await FileSystemModule.remove(path);
  }
}
