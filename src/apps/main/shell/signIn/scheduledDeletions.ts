import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { deleteLocalUserData } from "./localUserData";

/**
 * Users whose data must be deleted from this device, oldest first; null until the list has been
 * read. The list is stored, because the data is deleted only after the sign-out, and the app may
 * end before that.
 */
let scheduledUserIds: string[] | null = null;

async function readSchedule(): Promise<string[]> {
  const storedUserIds =
    scheduledUserIds ?? (await localStorageService.getItem("closed-accounts")) ?? [];
  scheduledUserIds ??= storedUserIds;
  return scheduledUserIds;
}

const storeSchedule = (): Promise<void> =>
  scheduledUserIds?.length
    ? localStorageService.setItem("closed-accounts", scheduledUserIds)
    : localStorageService.removeItem("closed-accounts");

/**
 * Retries the task, and reports a failure instead of throwing it. If the disk is too full to store
 * the list, the data can still be deleted while the app is running.
 */
export const tryWithRetries = (task: () => Promise<void>): Promise<void> =>
  withRetries(task).catch((error) =>
    reportFailure("[AUTH] Failed to store the state of an account deletion:", error),
  );

export async function addScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readSchedule);
  // Another user may have been added during the `await`, so use the current list.
  scheduledUserIds = [...(scheduledUserIds ?? []), userId];
  await tryWithRetries(storeSchedule);
}

/**
 * Reverts one call of `addScheduledDeletion` after a failed sign-out. If the account was deleted in
 * the meantime, the list contains the user a second time, and that entry stays.
 */
export async function cancelScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readSchedule);
  scheduledUserIds = withoutOne(scheduledUserIds ?? [], userId);
  await tryWithRetries(storeSchedule);
}

const withoutOne = (userIds: string[], userId: string): string[] =>
  userIds.filter((_, index) => index !== userIds.indexOf(userId));

/**
 * Deletes the data of all users in the list. They stay in the list until the next start, because
 * the keyboard may save another dictation after this.
 */
export async function deleteScheduledData(): Promise<void> {
  const userIds = await readSchedule();
  if (userIds.length > 0) await deleteDataOfUsers(userIds);
}

/** Deletes the data of all users in the list, and then removes them from it. */
export const finishScheduledDeletion = cacheable(async (): Promise<void> => {
  const userIds = await readSchedule();
  if (userIds.length === 0) return;
  await deleteDataOfUsers(userIds);
  // Other users may have been added in the meantime.
  scheduledUserIds = userIds.reduce(withoutOne, scheduledUserIds ?? []);
  await storeSchedule();
});

/**
 * Completes a scheduled deletion before the user signs in again. Otherwise, it would also delete
 * their new data.
 */
export async function finishScheduledDeletionOf(userId: string): Promise<void> {
  if ((await readSchedule()).includes(userId)) await finishScheduledDeletion();
}

async function deleteDataOfUsers(userIds: string[]): Promise<void> {
  // Histories take the most space, and the steps after this may need some.
  for (const userId of userIds) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older versions didn't store whose data is on the device.
  const lastUserId =
    (await localStorageService.getItem("last-user-id")) ??
    (await withRetries(readUserInfo))?.auth?.user_id;
  if (!lastUserId || userIds.includes(lastUserId)) {
    await deleteLocalUserData();
    await localStorageService.removeItem("last-user-id");
  }
  await appSettingService.updateAppSettings(({ historyDurationByUser = {}, ...settings }) => ({
    ...settings,
    historyDurationByUser: Object.fromEntries(
      Object.entries(historyDurationByUser).filter(([userId]) => !userIds.includes(userId)),
    ),
  }));
}
