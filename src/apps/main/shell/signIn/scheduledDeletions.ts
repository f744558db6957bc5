import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { deleteLocalUserData } from "./localUserData";

/**
 * IDs of users whose local data must be deleted, oldest first. Null until the stored list has been
 * read. The list is stored, because the app may be killed between the sign-out and the deletion.
 */
let scheduledUserIds: string[] | null = null;

async function readScheduledUserIds(): Promise<string[]> {
  const storedUserIds =
    scheduledUserIds ?? (await localStorageService.getItem("closed-accounts")) ?? [];
  scheduledUserIds ??= storedUserIds;
  return scheduledUserIds;
}

const storeScheduledUserIds = (): Promise<void> =>
  scheduledUserIds?.length
    ? localStorageService.setItem("closed-accounts", scheduledUserIds)
    : localStorageService.removeItem("closed-accounts");

/**
 * Runs the task, and retries it if it fails. If it keeps failing, reports the error instead of
 * throwing it. If the disk is too full to store the list, the in-memory copy is enough to delete
 * the data.
 */
export const retryOrReportFailure = (task: () => Promise<void>): Promise<void> =>
  withRetries(task).catch((error) =>
    reportFailure("[AUTH] Failed to store the state of an account deletion:", error),
  );

export async function addScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readScheduledUserIds);
  // Use the current list, because another user may have been added during the `await`.
  scheduledUserIds = [...(scheduledUserIds ?? []), userId];
  await retryOrReportFailure(storeScheduledUserIds);
}

/**
 * Undoes one call of `addScheduledDeletion` after a failed sign-out. If the user has also deleted
 * their account, the list contains them twice, and the other entry remains.
 */
export async function cancelScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readScheduledUserIds);
  scheduledUserIds = removeFirstOccurrence(scheduledUserIds ?? [], userId);
  await retryOrReportFailure(storeScheduledUserIds);
}

const removeFirstOccurrence = (userIds: string[], userId: string): string[] =>
  userIds.filter((_, index) => index !== userIds.indexOf(userId));

/**
 * Deletes the data of all users in the list. The users stay in the list, because the keyboard may
 * still save one of their dictations. `finishScheduledDeletion` removes them later.
 */
export async function deleteScheduledData(): Promise<void> {
  const userIds = await readScheduledUserIds();
  if (userIds.length > 0) await deleteDataOfUsers(userIds);
}

/** Deletes the data of all users in the list, and then removes them from it. */
export const finishScheduledDeletion = cacheable(async (): Promise<void> => {
  const userIds = await readScheduledUserIds();
  if (userIds.length === 0) return;
  await deleteDataOfUsers(userIds);
  // Keep users who were added to the list in the meantime.
  scheduledUserIds = userIds.reduce(removeFirstOccurrence, scheduledUserIds ?? []);
  await storeScheduledUserIds();
});

/**
 * If the user's local data is scheduled for deletion, deletes it before they sign in again.
 * Otherwise, the deletion would run later and include their new data.
 */
export async function finishScheduledDeletionForUser(userId: string): Promise<void> {
  if ((await readScheduledUserIds()).includes(userId)) await finishScheduledDeletion();
}

async function deleteDataOfUsers(userIds: string[]): Promise<void> {
  // Delete the histories first: they take up the most space, and the next steps may need free disk
  // space.
  for (const userId of userIds) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older app versions didn't store `last-user-id`, so fall back to the signed-in user.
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
