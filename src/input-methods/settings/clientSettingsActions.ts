import { useEffect } from "react";
import { onReturnToFront } from "../../foundation/onReturnToFront";
import { runBeside } from "../../foundation/tasks/runBeside";
import { clientSettingsService } from "../../services/api/clientSettings/ClientSettingsService";
import { untilPersonChanges } from "../../services/person/personChanges";
import { keyboardSettingsService } from "./keyboardSettingsService";
import {
  resetKeyboardSettingsState,
  setKeyboardSettingsLoaded,
  syncKeyboardSettingsSnapshot,
} from "./keyboardSettingsState";

// An edit may bring along what was chosen on another phone.
clientSettingsService.takeEdits(() => runBeside(syncKeyboardSettingsSnapshot()));

async function refreshFromServer(): Promise<boolean> {
  const isChanged = await clientSettingsService.syncFromServer();
  await syncKeyboardSettingsSnapshot();
  return isChanged;
}

async function refreshFromServerOnLogin(): Promise<boolean> {
  const isStillIn = untilPersonChanges();
  const isChanged = await refreshFromServer();
  if (!isStillIn()) return isChanged;
  await keyboardSettingsService.autoAddDefaultKeyboardsIfNeeded();
  await syncKeyboardSettingsSnapshot();
  return isChanged;
}

async function clearClientSettings(): Promise<void> {
  await clientSettingsService.clearAll();
  resetKeyboardSettingsState();
}

export const clientSettingsActions = {
  refreshFromServer,
  refreshFromServerOnLogin,
  clearClientSettings,
};

/** In the main app: shows what is stored, then gets what other phones have changed. */
export function useInitClientSettings(): void {
  useEffect(() => {
    runBeside(begin());
    const subscription = onReturnToFront(() => runBeside(refreshFromServer()));
    return () => subscription.remove();
  }, []);
}

async function begin(): Promise<void> {
  // Without its list a screen would wait for ever.
  await syncKeyboardSettingsSnapshot().finally(() => setKeyboardSettingsLoaded(true));
  await refreshFromServer();
}
