import { create } from "zustand";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { syncInterfaceLanguageTag } from "../../../i18n/interfaceLanguageChoice";
import { syncKeyboardSettingsSnapshot } from "../../../input-methods/settings/keyboardSettingsState";

/**
 * If reading the storage takes longer than this, the keyboard renders anyway, so that the user can
 * type.
 */
const STORAGE_TIMEOUT_MS = 500;

/** Whether the keyboard may render. Once true, the value stays true until the process ends. */
export const useIsReadyToRender = create<boolean>()(() => false);

/**
 * Loads the stored values for the first frame. Without them, the keyboard would first appear in
 * English and with too few pages, and its guide for new users would appear late.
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
