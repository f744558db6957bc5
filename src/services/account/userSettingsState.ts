import { useEffect } from "react";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { createPerUserStore } from "../auth/createPerUserStore";
import { DEFAULT_USER_SETTINGS, userSettingsService } from "./userSettingsService";

export const useUserSettingsState = createPerUserStore(DEFAULT_USER_SETTINGS);

const { setStateFrom } = useUserSettingsState;

export const userSettingsActions = {
  getUserSettings: () => setStateFrom(userSettingsService.getUserSettings()),
  refreshUserSettings: (systemLocale?: string) =>
    setStateFrom(userSettingsService.refreshUserSettings(systemLocale)),

  /**
   * Shows the chosen variant immediately. If the server rejects it, the variant stays visible until
   * the next refresh.
   */
  async chooseVariant(language: string, code: string) {
    const { storedSettings, serverResult } = userSettingsService.chooseVariant(language, code);
    fireAndForget(setStateFrom(storedSettings));
    const result = await serverResult;
    await userSettingsActions.getUserSettings();
    if (result && !result.success) GlobalToast.error(result.message);
  },
};

export function useInitUserSettings(): void {
  useEffect(() => {
    fireAndForget(userSettingsActions.getUserSettings());
    fireAndForget(userSettingsActions.refreshUserSettings());
    const subscription = onForeground(() => {
      if (useUserSettingsState.getState().unsent) {
        fireAndForget(userSettingsActions.refreshUserSettings());
      }
    });
    return () => subscription.remove();
  }, []);
}
