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
let noted: string[] | null = null;

async function read(): Promise<string[]> {
  const stored = noted ?? (await localStorageService.getItem("closed-accounts")) ?? [];
  noted ??= stored;
  return noted;
}

const store = (): Promise<void> =>
  noted?.length
    ? localStorageService.setItem("closed-accounts", noted)
    : localStorageService.removeItem("closed-accounts");

/** A phone that has no room even for a note can still be cleared, as long as this app runs. */
export const note = (write: () => Promise<void>): Promise<void> =>
  withRetries(write).catch((error) =>
    reportFailure("[AUTH] Nobody would know of it later:", error),
  );

export async function addScheduledDeletion(userId: string): Promise<void> {
  await withRetries(read);
  // Read again: another removal may have been noted meanwhile.
  noted = [...(noted ?? []), userId];
  await note(store);
}

/**
 * Takes back one call of `addScheduledDeletion`, for a sign-out that has failed. The account may have been
 * closed meanwhile, which has noted the same user once more.
 */
export async function cancelRemoval(userId: string): Promise<void> {
  await withRetries(read);
  noted = withoutOne(noted ?? [], userId);
  await note(store);
}

const withoutOne = (userIds: string[], userId: string): string[] =>
  userIds.filter((_, index) => index !== userIds.indexOf(userId));

/** The note stays until the next start: the keyboard may end a dictation after this. */
export async function deleteScheduledData(): Promise<void> {
  const userIds = await read();
  if (userIds.length > 0) await removeDataOf(userIds);
}

export const finishScheduledDeletion = cacheable(async (): Promise<void> => {
  const userIds = await read();
  if (userIds.length === 0) return;
  await removeDataOf(userIds);
  // Others may have been noted meanwhile.
  noted = userIds.reduce(withoutOne, noted ?? []);
  await store();
});

/** Who comes back has an account that was not closed after all, and keeps what is new. */
export async function finishScheduledDeletionOf(userId: string): Promise<void> {
  if ((await read()).includes(userId)) await finishScheduledDeletion();
}

async function removeDataOf(userIds: string[]): Promise<void> {
  // First: they take the most room, and what comes last may need some.
  for (const userId of userIds) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older versions did not note whose the records are.
  const owner =
    (await localStorageService.getItem("last-user-id")) ??
    (await withRetries(readUserInfo))?.auth?.user_id;
  if (!owner || userIds.includes(owner)) {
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
