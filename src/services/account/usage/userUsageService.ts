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

  /** Reads the stored usage statistics. */
  async getUserUsage(): Promise<UserUsage> {
    return { ...DEFAULT_USER_USAGE, ...(await localStorageService.getItem("user-usage")) };
  }

  clearUserUsage(): Promise<void> {
    return localStorageService.removeItem("user-usage");
  }

  /** Fetches new statistics from the server. If the request fails, keeps the stored ones. */
  async refreshUserUsage(): Promise<UserUsage> {
    const requestId = ++this.#lastRequestId;
    const refreshToken = await readRefreshToken();
    const usage = await this.fetchUserUsage();
    // Compare the stored tokens instead of using `createSameAuthCheck()`, because the keyboard may
    // be notified of a sign-out late, or not at all while it is hidden.
    const isSameAuth = refreshToken === (await readRefreshToken());
    // Ignore a stale response that arrives after a newer one.
    if (usage && isSameAuth && requestId > this.#storedRequestId) {
      this.#storedRequestId = requestId;
      await localStorageService.setItem("user-usage", usage);
    }
    return this.getUserUsage();
  }
}

const readRefreshToken = async () => (await readUserInfo())?.auth?.refresh_token;

export const userUsageService = new UserUsageService();
