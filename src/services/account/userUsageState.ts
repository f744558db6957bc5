import { create } from "zustand";
import type { UserUsage } from "../../foundation/native/stored/UserUsage";
import { dynamicIslandService } from "../audio/dynamicIslandService";
import { DEFAULT_USER_USAGE, userUsageService } from "./userUsageService";

export const useUserUsageState = create<UserUsage>()(() => DEFAULT_USER_USAGE);

export const userUsageActions = {
  async getUserUsage(): Promise<UserUsage> {
    const usage = await userUsageService.getUserUsage();
    useUserUsageState.setState(usage);
    return usage;
  },

  async refreshUserUsage(): Promise<UserUsage> {
    const usage = await userUsageService.refreshUserUsage();
    useUserUsageState.setState(usage);
    // It shows the time saved; nobody waits for it.
    dynamicIslandService.update().catch(() => {});
    return usage;
  },
};

export const useUserUsageActions = () => userUsageActions;
