import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { sharedStorageService } from "../../../../foundation/storage/sharedStorageService";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { invalidateAuth } from "../../../../services/auth/authChanges";
import { deleteTextCopies } from "../../../../services/history/deleteTextCopies";
import { take, where } from "../../../../services/history/sqlite/query";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { onboardingActions } from "../../onboarding/onboardingActions";

/** What a person finds again when they come back, and nobody else may find. */
const PERSONAL_DATA_KEYS = {
  local: ["user-settings", "user-usage", "user-survey-onboarding-submitted", "unsent-choices"],
  shared: ["translationLanguageCodes"],
} as const;

/**
 * The last text, what stands around the caret, beginnings of words, and the server's notice to the
 * user, which the keyboard would show to anybody. Nobody needs them later.
 */
const TYPED_TEXT_KEYS = [
  "voiceRecorderState",
  "keyboardInputContext",
  "keyboardSuggestInfo",
  "importantNotification",
] as const;

/** For the next person, before anything of theirs is stored. */
export async function clearPreviousUserData(userId: string): Promise<void> {
  if ((await localStorageService.getItem("last-user-id")) === userId) return;
  await deleteLocalUserData();
  await onboardingActions.resetForNewUser();
  await localStorageService.setItem("last-user-id", userId);
}

/** Whether a person would find something here that no stranger may see or change. */
export async function hasLocalUserData(userId: string): Promise<boolean> {
  if ((await localStorageService.getItem("last-user-id")) === userId) return true;
  const { historyDurationByUser } = await appSettingService.getAppSettings();
  if (historyDurationByUser?.[userId] !== undefined) return true;
  const userRowQuery = [where("user_id", "=", userId), take(1)] as const;
  if ((await voiceHistoryService.repository.getByQuery(userRowQuery, [])).length > 0) return true;
  // A dictation that was cut off comes to its row later.
  for (const { path } of await audioCacheService.listRecordings()) {
    if ((await audioCacheService.readOwner(path)) === userId) return true;
  }
  return false;
}

export async function deleteTypedText(): Promise<void> {
  await Promise.all(TYPED_TEXT_KEYS.map((key) => sharedStorageService.removeItem(key)));
  await deleteTextCopies();
  await Promise.all([
    darwinEventBusService.emit("onVoiceRecorderStateUpdate"),
    darwinEventBusService.emit("onImportantNotificationUpdate"),
  ]);
}

export async function deleteLocalUserData(): Promise<void> {
  // Or an answer that is still on its way would store some of it again.
  invalidateAuth();
  await clientSettingsActions.clearClientSettings();
  await Promise.all([
    ...PERSONAL_DATA_KEYS.local.map((key) => localStorageService.removeItem(key)),
    ...PERSONAL_DATA_KEYS.shared.map((key) => sharedStorageService.removeItem(key)),
    deleteTypedText(),
  ]);
}
