import { create } from "zustand";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { syncInterfaceLanguageTag } from "../../../i18n/interfaceLanguageChoice";
import { syncKeyboardSettingsSnapshot } from "../../../input-methods/settings/keyboardSettingsState";

/** In milliseconds: whatever holds the storage up, people want to write. */
const STORAGE_TIMEOUT_MS = 500;

/** Whether this runtime may draw the keyboard; once it may, it always may. */
export const useIsReadyToRender = create<boolean>()(() => false);

/**
 * Somebody may wait for the keyboard while its scripts load. Drawn without these, it
 * would flash a guide that they finished long ago, words in English, and too few pages.
 */
export async function prepareFirstRender(): Promise<void> {
  const pendingReads = [
    appOnboardingStateActions.syncAppOnboardingState(),
    syncInterfaceLanguageTag(),
    syncKeyboardSettingsSnapshot(),
  ];
  for (const pendingRead of pendingReads) fireAndForget(pendingRead);
  await Promise.race([Promise.allSettled(pendingReads), promiseDelay(STORAGE_TIMEOUT_MS)]);
  useIsReadyToRender.setState(true, true);
}
