import { TIME_UNITS } from "../../../../foundation/configConstants";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const CREDENTIALS = ["user_id", "email", "access_token", "refresh_token"] as const;

/** Whether a link brings all that a sign-in takes. */
export const hasCredentials = (link?: Partial<AuthInfo>): link is AuthInfo =>
  link !== undefined && CREDENTIALS.every((name) => link[name]);

/** Whether a link is meant to sign somebody in, and not only to show where that is done. */
export const wantsSignIn = (link: Partial<AuthInfo>): boolean =>
  CREDENTIALS.some((name) => name in link);

const GOOD_FOR = TIME_UNITS.HOUR;

/** When a button was last pressed, in this run of the app and for an account that may be new. */
let startedAt: number | undefined;
/** The same by a clock that nobody can set: new phones set theirs in these minutes. */
let pressedAt = Number.NEGATIVE_INFINITY;

/**
 * Any web page can send the app a link that signs somebody in, and a stranger's
 * account would then hear what they dictate. So only a person who has pressed a
 * button here gets in by one, also when the app was closed in between.
 */
export const signInRequest = {
  async begin(): Promise<void> {
    startedAt = Date.now();
    pressedAt = performance.now();
    await localStorageService.setItem("sign-in-requested-at", startedAt);
  },

  async isOpen(): Promise<boolean> {
    await signInRequest.followClock();
    const requestedAt = await localStorageService.getItem("sign-in-requested-at");
    if (requestedAt === null) return false;
    return performance.now() - pressedAt <= GOOD_FOR || Date.now() - requestedAt <= GOOD_FOR;
  },

  /** After the phone's clock was set back, the hour begins anew. */
  async followClock(): Promise<void> {
    const now = Date.now();
    const requestedAt = await localStorageService.getItem("sign-in-requested-at");
    if (requestedAt !== null && requestedAt > now) {
      await localStorageService.setItem("sign-in-requested-at", now);
    }
  },

  /** True once for each request. */
  async take(): Promise<boolean> {
    const isOpen = await signInRequest.isOpen();
    await localStorageService.removeItem("sign-in-requested-at");
    return isOpen;
  },

  /** Also once. */
  takeStart(): number | undefined {
    const start = startedAt;
    startedAt = undefined;
    return start;
  },
};
