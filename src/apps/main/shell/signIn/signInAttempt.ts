import { TIME_UNITS } from "../../../../foundation/configConstants";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const CREDENTIAL_FIELDS = ["user_id", "email", "access_token", "refresh_token"] as const;

/** Whether a link brings all that a sign-in takes. */
export const hasCredentials = (linkAuth?: Partial<AuthInfo>): linkAuth is AuthInfo =>
  linkAuth !== undefined && CREDENTIAL_FIELDS.every((field) => linkAuth[field]);

/** Whether a link is meant to sign somebody in, and not only to show where that is done. */
export const isSignInLink = (linkParams: Partial<AuthInfo>): boolean =>
  CREDENTIAL_FIELDS.some((field) => field in linkParams);

const SIGN_IN_ATTEMPT_TIMEOUT_MS = TIME_UNITS.HOUR;

/** When a button was last pressed, in this run of the app and for an account that may be new. */
let startTime: number | undefined;
/** The same by a clock that nobody can set: new phones set theirs in these minutes. */
let monotonicStartTime = Number.NEGATIVE_INFINITY;

/**
 * Any web page can send the app a link that signs somebody in, and a stranger's
 * account would then hear what they dictate. So only a person who has pressed a
 * button here gets in by one, also when the app was closed in between.
 */
export const signInAttempt = {
  async start(): Promise<void> {
    startTime = Date.now();
    monotonicStartTime = performance.now();
    await localStorageService.setItem("sign-in-requested-at", startTime);
  },

  async isOpen(): Promise<boolean> {
    await signInAttempt.adjustToClockChange();
    const storedStartTime = await localStorageService.getItem("sign-in-requested-at");
    if (storedStartTime === null) return false;
    return (
      performance.now() - monotonicStartTime <= SIGN_IN_ATTEMPT_TIMEOUT_MS ||
      Date.now() - storedStartTime <= SIGN_IN_ATTEMPT_TIMEOUT_MS
    );
  },

  /** After the phone's clock was set back, the hour begins anew. */
  async adjustToClockChange(): Promise<void> {
    const now = Date.now();
    const storedStartTime = await localStorageService.getItem("sign-in-requested-at");
    if (storedStartTime !== null && storedStartTime > now) {
      await localStorageService.setItem("sign-in-requested-at", now);
    }
  },

  /** True once for each request. */
  async consume(): Promise<boolean> {
    const isOpen = await signInAttempt.isOpen();
    await localStorageService.removeItem("sign-in-requested-at");
    return isOpen;
  },

  /** Also once. */
  takeStartTime(): number | undefined {
    const takenStartTime = startTime;
    startTime = undefined;
    return takenStartTime;
  },
};
