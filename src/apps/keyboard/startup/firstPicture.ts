import { create } from "zustand";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { syncInterfaceLanguageTag } from "../../../i18n/interfaceLanguageChoice";
import { syncKeyboardSettingsSnapshot } from "../../../input-methods/settings/keyboardSettingsState";

/** In milliseconds: whatever holds the storage up, people want to write. */
const PATIENCE = 500;

/** Whether this runtime may draw the keyboard; once it may, it always may. */
export const useHasFirstPicture = create<boolean>()(() => false);

/**
 * Somebody may wait for the keyboard while its scripts load. Drawn without these, it
 * would flash a guide that they finished long ago, words in English, and too few pages.
 */
export async function prepareFirstPicture(): Promise<void> {
  const reads = [
    appOnboardingStateActions.syncAppOnboardingState(),
    syncInterfaceLanguageTag(),
    syncKeyboardSettingsSnapshot(),
  ];
  for (const read of reads) runBeside(read);
  await Promise.race([Promise.allSettled(reads), promiseDelay(PATIENCE)]);
  useHasFirstPicture.setState(true, true);
}
