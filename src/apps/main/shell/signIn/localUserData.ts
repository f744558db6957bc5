import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { sharedStorageService } from "../../../../foundation/storage/sharedStorageService";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { invalidateAuth } from "../../../../services/auth/authChanges";
import { deleteDictatedTextCopies } from "../../../../services/history/deleteDictatedTextCopies";
import { take, where } from "../../../../services/history/sqlite/query";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { onboardingActions } from "../../onboarding/onboardingActions";

/**
 * Storage keys of personal data that stays on the device after a sign-out, so that the same user
 * finds it again. The data is deleted before another user signs in.
 */
const PERSONAL_DATA_STORAGE_KEYS = {
  local: ["user-settings", "user-usage", "user-survey-onboarding-submitted", "unsent-choices"],
  shared: ["translationLanguageCodes"],
} as const;

/**
 * Storage keys of the last dictated text, the text around the caret, suggestions for typed words,
 * and the server's notice to the user. They are cleared at each sign-out. Otherwise, the keyboard
 * would show them to the next user.
 */
const TYPED_TEXT_STORAGE_KEYS = [
  "voiceRecorderState",
  "keyboardInputContext",
  "keyboardSuggestInfo",
  "importantNotification",
] as const;

/**
 * Deletes the previous user's local data except the history, unless the same user signs in again.
 * Must run before any data of the new user is stored.
 */
export async function clearPreviousUserData(userId: string): Promise<void> {
  if ((await localStorageService.getItem("last-user-id")) === userId) return;
  await deleteLocalUserData();
  await onboardingActions.resetForNewUser();
  await localStorageService.setItem("last-user-id", userId);
}

/** Whether the device stores private data of this user. */
export async function hasLocalUserData(userId: string): Promise<boolean> {
  if ((await localStorageService.getItem("last-user-id")) === userId) return true;
  const { historyDurationByUser } = await appSettingService.getAppSettings();
  if (historyDurationByUser?.[userId] !== undefined) return true;
  const userRowQuery = [where("user_id", "=", userId), take(1)] as const;
  if ((await voiceHistoryService.repository.getByQuery(userRowQuery, [])).length > 0) return true;
  // An interrupted dictation has no history row yet, so look for its recording, too.
  for (const { path } of await audioCacheService.listRecordings()) {
    if ((await audioCacheService.readRecordingOwner(path)) === userId) return true;
  }
  return false;
}

export async function deleteTypedText(): Promise<void> {
  await Promise.all(TYPED_TEXT_STORAGE_KEYS.map((key) => sharedStorageService.removeItem(key)));
  await deleteDictatedTextCopies();
  await Promise.all([
    darwinEventBusService.emit("onVoiceRecorderStateUpdate"),
    darwinEventBusService.emit("onImportantNotificationUpdate"),
  ]);
}

export async function deleteLocalUserData(): Promise<void> {
  // Ignore responses that are still in flight, because they could store some of the data again.
  invalidateAuth();
  await clientSettingsActions.clearClientSettings();
  await Promise.all([
    ...PERSONAL_DATA_STORAGE_KEYS.local.map((key) => localStorageService.removeItem(key)),
    ...PERSONAL_DATA_STORAGE_KEYS.shared.map((key) => sharedStorageService.removeItem(key)),
    deleteTypedText(),
  ]);
}
