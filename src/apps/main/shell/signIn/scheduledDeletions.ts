import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { deleteLocalUserData } from "./localUserData";

/**
 * Whose data has still to go from this phone, the oldest first. That is noted, and done
 * once they are out: the app may end in between. Null until it was read.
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

/** A phone that has no room even for a note can still be cleared, as long as this app runs. */
export const tryWithRetries = (task: () => Promise<void>): Promise<void> =>
  withRetries(task).catch((error) => reportFailure("[AUTH] Nobody would know of it later:", error));

export async function addScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readSchedule);
  // Read again: another removal may have been noted meanwhile.
  scheduledUserIds = [...(scheduledUserIds ?? []), userId];
  await tryWithRetries(storeSchedule);
}

/**
 * Takes back one call of `addScheduledDeletion`, for a sign-out that has failed. The account may have been
 * closed meanwhile, which has noted the same user once more.
 */
export async function cancelScheduledDeletion(userId: string): Promise<void> {
  await withRetries(readSchedule);
  scheduledUserIds = withoutOne(scheduledUserIds ?? [], userId);
  await tryWithRetries(storeSchedule);
}

const withoutOne = (userIds: string[], userId: string): string[] =>
  userIds.filter((_, index) => index !== userIds.indexOf(userId));

/** The note stays until the next start: the keyboard may end a dictation after this. */
export async function deleteScheduledData(): Promise<void> {
  const userIds = await readSchedule();
  if (userIds.length > 0) await deleteDataOfUsers(userIds);
}

export const finishScheduledDeletion = cacheable(async (): Promise<void> => {
  const userIds = await readSchedule();
  if (userIds.length === 0) return;
  await deleteDataOfUsers(userIds);
  // Others may have been noted meanwhile.
  scheduledUserIds = userIds.reduce(withoutOne, scheduledUserIds ?? []);
  await storeSchedule();
});

/** Who comes back has an account that was not closed after all, and keeps what is new. */
export async function finishScheduledDeletionOf(userId: string): Promise<void> {
  if ((await readSchedule()).includes(userId)) await finishScheduledDeletion();
}

async function deleteDataOfUsers(userIds: string[]): Promise<void> {
  // First: they take the most room, and what comes last may need some.
  for (const userId of userIds) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older versions did not note whose the records are.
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
