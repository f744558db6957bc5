import { createPerUserStore } from "../../auth/accountStore";
import { DEFAULT_USER_USAGE, userUsageService } from "./userUsageService";

export const useUserUsageState = createPerUserStore(DEFAULT_USER_USAGE);

const { show } = useUserUsageState;

export const userUsageActions = {
  getUserUsage: () => show(userUsageService.getUserUsage()),
  refreshUserUsage: () => show(userUsageService.refreshUserUsage()),
};
