import { useEffect } from "react";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { clientSettingsService } from "../../services/api/clientSettings/ClientSettingsService";
import { createAuthGuard } from "../../services/auth/authChanges";
import { keyboardSettingsService } from "./keyboardSettingsService";
import {
  resetKeyboardSettingsState,
  setKeyboardSettingsLoaded,
  syncKeyboardSettingsSnapshot,
} from "./keyboardSettingsState";

// An edit may bring along what was chosen on another phone.
clientSettingsService.enableEditing(() => fireAndForget(syncKeyboardSettingsSnapshot()));

async function refreshFromServer(): Promise<boolean> {
  const isChanged = await clientSettingsService.syncFromServer();
  await syncKeyboardSettingsSnapshot();
  return isChanged;
}

async function refreshFromServerOnLogin(): Promise<boolean> {
  const isSameAuth = createAuthGuard();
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

/** In the main app: shows what is stored, then gets what other phones have changed. */
export function useInitClientSettings(): void {
  useEffect(() => {
    fireAndForget(initClientSettings());
    const subscription = onForeground(() => fireAndForget(refreshFromServer()));
    return () => subscription.remove();
  }, []);
}

async function initClientSettings(): Promise<void> {
  // Without its list a screen would wait for ever.
  await syncKeyboardSettingsSnapshot().finally(() => setKeyboardSettingsLoaded(true));
  await refreshFromServer();
}
