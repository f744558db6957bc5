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

  /** The last figures that the server gave. */
  async getUserUsage(): Promise<UserUsage> {
    return { ...DEFAULT_USER_USAGE, ...(await localStorageService.getItem("user-usage")) };
  }

  clearUserUsage(): Promise<void> {
    return localStorageService.removeItem("user-usage");
  }

  /** Asks the server; without an answer the last figures stay. */
  async refreshUserUsage(): Promise<UserUsage> {
    const requestId = ++this.#lastRequestId;
    const refreshToken = await readRefreshToken();
    const usage = await this.fetchUserUsage();
    // The keyboard hears late of a sign-out, or never while it is hidden: it looks itself.
    const isSameAuth = refreshToken === (await readRefreshToken());
    // An answer that was overtaken has older figures.
    if (usage && isSameAuth && requestId > this.#storedRequestId) {
      this.#storedRequestId = requestId;
      await localStorageService.setItem("user-usage", usage);
    }
    return this.getUserUsage();
  }
}

const readRefreshToken = async () => (await readUserInfo())?.auth?.refresh_token;

export const userUsageService = new UserUsageService();
