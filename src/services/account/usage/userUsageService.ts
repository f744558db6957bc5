import type { UserUsage } from "../../../foundation/native/stored/UserUsage";
import { localStorageService } from "../../../foundation/storage/localStorageService";
import { readUserInfo } from "../../auth/userInfo";
import { fetchUserUsage } from "./fetchUserUsage";

export const DEFAULT_USER_USAGE: UserUsage = {
  total_words: 0,
  total_audio_seconds: 0,
  avg_wpm: 0,
  mins_saved: 0,
};

export class UserUsageService {
  #lastRequestId = 0;
  #storedRequestId = 0;

  readonly fetchUserUsage = fetchUserUsage;

  /** Reads the latest statistics that the server has sent. */
  async getUserUsage(): Promise<UserUsage> {
    return { ...DEFAULT_USER_USAGE, ...(await localStorageService.getItem("user-usage")) };
  }

  clearUserUsage(): Promise<void> {
    return localStorageService.removeItem("user-usage");
  }

  /** Requests new statistics from the server. If that fails, the stored ones stay. */
  async refreshUserUsage(): Promise<UserUsage> {
    const requestId = ++this.#lastRequestId;
    const refreshToken = await readRefreshToken();
    const usage = await this.fetchUserUsage();
    // Compares the stored tokens instead of using `createAuthGuard()`: the keyboard is notified of
    // a sign-out late, or never while it is hidden.
    const isSameAuth = refreshToken === (await readRefreshToken());
    // The response to an earlier request may arrive later, with older statistics.
    if (usage && isSameAuth && requestId > this.#storedRequestId) {
      this.#storedRequestId = requestId;
      await localStorageService.setItem("user-usage", usage);
    }
    return this.getUserUsage();
  }
}

const readRefreshToken = async () => (await readUserInfo())?.auth?.refresh_token;

export const userUsageService = new UserUsageService();
