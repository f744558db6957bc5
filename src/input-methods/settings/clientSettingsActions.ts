import { useEffect } from "react";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { clientSettingsService } from "../../services/api/clientSettings/ClientSettingsService";
import { createSameAuthCheck } from "../../services/auth/authChanges";
import { keyboardSettingsService } from "./keyboardSettingsService";
import {
  resetKeyboardSettingsState,
  setKeyboardSettingsLoaded,
  syncKeyboardSettingsSnapshot,
} from "./keyboardSettingsState";

// Refresh the displayed settings after each response with settings from the server, because it may
// contain changes from another device.
clientSettingsService.enableEditing(() => fireAndForget(syncKeyboardSettingsSnapshot()));

async function refreshFromServer(): Promise<boolean> {
  const isChanged = await clientSettingsService.syncFromServer();
  await syncKeyboardSettingsSnapshot();
  return isChanged;
}

async function refreshFromServerOnLogin(): Promise<boolean> {
  const isSameAuth = createSameAuthCheck();
  const isChanged = await refreshFromServer();
  if (!isSameAuth()) return isChanged;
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

/**
 * Displays the stored keyboard settings when the main app starts, then syncs them with the server.
 * Syncs them again each time the app returns to the foreground.
 */
export function useInitClientSettings(): void {
  useEffect(() => {
    fireAndForget(initClientSettings());
    const subscription = onForeground(() => fireAndForget(refreshFromServer()));
    return () => subscription.remove();
  }, []);
}

async function initClientSettings(): Promise<void> {
  // Mark the list as loaded even if reading it fails. Otherwise, screens would wait for it forever.
  await syncKeyboardSettingsSnapshot().finally(() => setKeyboardSettingsLoaded(true));
  await refreshFromServer();
}
