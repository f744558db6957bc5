import { useEffect } from "react";
import { onReturnToFront } from "../../foundation/onReturnToFront";
import { runBeside } from "../../foundation/tasks/runBeside";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { accountStore } from "../person/accountStore";
import { DEFAULT_USER_SETTINGS, userSettingsService } from "./userSettingsService";

export const useUserSettingsState = accountStore(DEFAULT_USER_SETTINGS);

const { show } = useUserSettingsState;

export const userSettingsActions = {
  getUserSettings: () => show(userSettingsService.getUserSettings()),
  refreshUserSettings: (systemLocale?: string) =>
    show(userSettingsService.refreshUserSettings(systemLocale)),

  /** The choice shows at once, and stays until the next refresh when the server refuses it. */
  async chooseVariant(language: string, code: string) {
    const { stored, answer } = userSettingsService.chooseVariant(language, code);
    runBeside(show(stored));
    const result = await answer;
    await userSettingsActions.getUserSettings();
    if (result && !result.success) GlobalToast.error(result.message);
  },
};

export function useInitUserSettings(): void {
  useEffect(() => {
    runBeside(userSettingsActions.getUserSettings());
    runBeside(userSettingsActions.refreshUserSettings());
    const subscription = onReturnToFront(() => {
      if (useUserSettingsState.getState().unsent) {
        runBeside(userSettingsActions.refreshUserSettings());
      }
    });
    return () => subscription.remove();
  }, []);
}
