import { createPerUserStore } from "../../auth/createPerUserStore";
import { DEFAULT_USER_USAGE, userUsageService } from "./userUsageService";

export const useUserUsageState = createPerUserStore(DEFAULT_USER_USAGE);

const { setStateFrom } = useUserUsageState;

export const userUsageActions = {
  getUserUsage: () => setStateFrom(userUsageService.getUserUsage()),
  refreshUserUsage: () => setStateFrom(userUsageService.refreshUserUsage()),
};
