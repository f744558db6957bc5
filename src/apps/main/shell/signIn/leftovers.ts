import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { sharedStorageService } from "../../../../foundation/storage/sharedStorageService";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { DEBUG_FILE_NAMES, debugFileService } from "../../../../services/debugLog/debugFileService";
import { forgetPerson } from "../../../../services/person/personChanges";
import { onboardingActions } from "../../onboarding/onboardingActions";

/** What a person finds again when they come back, and nobody else may find. */
const PERSONAL = {
  local: ["user-settings", "user-usage", "user-survey-onboarding-submitted", "unsent-choices"],
  shared: ["translationLanguageCodes", "importantNotification"],
} as const;

/** The last text, what stands around the caret, and beginnings of words. Nobody needs them later. */
const WRITTEN = ["voiceRecorderState", "keyboardInputContext", "keyboardSuggestInfo"] as const;

/** For the next person, before anything of theirs is stored. */
export async function makeRoomFor(userId: string): Promise<void> {
  if ((await localStorageService.getItem("last-user-id")) === userId) return;
  await removeLeftovers();
  await onboardingActions.beginForAnother();
  await localStorageService.setItem("last-user-id", userId);
}

export async function forgetWritten(): Promise<void> {
  await Promise.all([
    ...WRITTEN.map((key) => sharedStorageService.removeItem(key)),
    debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG),
  ]);
}

export async function removeLeftovers(): Promise<void> {
  // Or an answer that is still on its way would store some of it again.
  forgetPerson();
  await clientSettingsActions.clearClientSettings();
  await Promise.all([
    ...PERSONAL.local.map((key) => localStorageService.removeItem(key)),
    ...PERSONAL.shared.map((key) => sharedStorageService.removeItem(key)),
    forgetWritten(),
  ]);
  await Promise.all([
    darwinEventBusService.emit("onVoiceRecorderStateUpdate"),
    darwinEventBusService.emit("onImportantNotificationUpdate"),
  ]);
}
