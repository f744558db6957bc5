import { dynamicIslandService } from "../audio/dynamicIslandService";
import { accountStore } from "./accountStore";
import { DEFAULT_USER_USAGE, userUsageService } from "./userUsageService";

export const useUserUsageState = accountStore(DEFAULT_USER_USAGE);

const { show } = useUserUsageState;

export const userUsageActions = {
  getUserUsage: () => show(userUsageService.getUserUsage()),

  async refreshUserUsage() {
    const usage = await show(userUsageService.refreshUserUsage());
    // It shows the time saved; nobody waits for it.
    dynamicIslandService.update().catch(() => {});
    return usage;
  },
};
