import { localStorageService } from "../../foundation/storage/localStorageService";
import type { ApiReplyEnvelope } from "../api/apiTypes";
import { requestService } from "../api/requestService";

/** What the server counts for a user, under its own names. */
export interface UserUsage {
  total_words: number;
  total_audio_seconds: number;
  avg_wpm: number;
  mins_saved: number;
}

export const DEFAULT_USER_USAGE: UserUsage = {
  total_words: 0,
  total_audio_seconds: 0,
  avg_wpm: 0,
  mins_saved: 0,
};

const KEY = "user-usage";

type UsageReply = ApiReplyEnvelope<{ voice_transcription?: UserUsage }>;

export class UserUsageService {
  #asked = 0;
  #stored = 0;

  async fetchUserUsage(): Promise<UserUsage | undefined> {
    const { data } = await requestService.fetch<UsageReply>("/user/usage_stats", {
      method: "POST",
      params: {},
    });
    return data?.data?.voice_transcription;
  }

  /** The last figures that the server gave. */
  async getUserUsage(): Promise<UserUsage> {
    return { ...DEFAULT_USER_USAGE, ...(await localStorageService.getItem<UserUsage>(KEY)) };
  }

  clearUserUsage(): Promise<void> {
    return localStorageService.removeItem(KEY);
  }

  /** Asks the server; without an answer the last figures stay. */
  async refreshUserUsage(): Promise<UserUsage> {
    const asked = ++this.#asked;
    const usage = await this.fetchUserUsage();
    // An answer that was overtaken has older figures.
    if (usage && asked > this.#stored) {
      this.#stored = asked;
      await localStorageService.setItem(KEY, usage);
    }
    return this.getUserUsage();
  }
}

export const userUsageService = new UserUsageService();
