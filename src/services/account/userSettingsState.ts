import { useEffect } from "react";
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
  async updateOutputLanguages(outputLanguages: Record<string, string>) {
    runBeside(show(userSettingsService.updateUserSettings({ outputLanguages })));
    const result = await userSettingsService.updateOutputLanguages(outputLanguages);
    await userSettingsActions.getUserSettings();
    if (!result.success) GlobalToast.error(result.message);
    return result;
  },
};

export function useInitUserSettings(): void {
  useEffect(() => {
    runBeside(userSettingsActions.getUserSettings());
    runBeside(userSettingsActions.refreshUserSettings());
  }, []);
}
