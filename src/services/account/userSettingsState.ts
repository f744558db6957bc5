import { useEffect } from "react";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { createPerUserStore } from "../auth/accountStore";
import { DEFAULT_USER_SETTINGS, userSettingsService } from "./userSettingsService";

export const useUserSettingsState = createPerUserStore(DEFAULT_USER_SETTINGS);

const { show } = useUserSettingsState;

export const userSettingsActions = {
  getUserSettings: () => show(userSettingsService.getUserSettings()),
  refreshUserSettings: (systemLocale?: string) =>
    show(userSettingsService.refreshUserSettings(systemLocale)),

  /** The choice shows at once, and stays until the next refresh when the server refuses it. */
  async chooseVariant(language: string, code: string) {
    const { stored, answer } = userSettingsService.chooseVariant(language, code);
    fireAndForget(show(stored));
    const result = await answer;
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
