import { TIME_UNITS } from "../../../../foundation/configConstants";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const CREDENTIAL_FIELDS = ["user_id", "email", "access_token", "refresh_token"] as const;

/** Whether a link contains all credentials that are needed to sign in. */
export const hasCredentials = (linkAuth?: Partial<AuthInfo>): linkAuth is AuthInfo =>
  linkAuth !== undefined && CREDENTIAL_FIELDS.every((field) => linkAuth[field]);

/**
 * Whether a link contains any credentials. A link without credentials only opens the sign-in
 * screen.
 */
export const isSignInLink = (linkParams: Partial<AuthInfo>): boolean =>
  CREDENTIAL_FIELDS.some((field) => field in linkParams);

const SIGN_IN_ATTEMPT_TIMEOUT_MS = TIME_UNITS.HOUR;

/**
 * When the user last pressed a sign-in button. Undefined after an app restart, and after
 * `takeStartTime()` has returned it.
 */
let startTime: number | undefined;
/**
 * `startTime` on the monotonic clock. The system clock isn't reliable, because a new device may
 * correct it during the sign-in.
 */
let monotonicStartTime = Number.NEGATIVE_INFINITY;

/**
 * Makes sure that the user has requested a sign-in. Any web page can send the app a sign-in link,
 * and could sign the user in to an attacker's account. So links are accepted only within an hour
 * after the user has pressed a sign-in button, even if the app was restarted in between.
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

  /** Restarts the one-hour limit if the device's clock was set back. */
  async adjustToClockChange(): Promise<void> {
    const now = Date.now();
    const storedStartTime = await localStorageService.getItem("sign-in-requested-at");
    if (storedStartTime !== null && storedStartTime > now) {
      await localStorageService.setItem("sign-in-requested-at", now);
    }
  },

  /**
   * Returns whether a sign-in link is accepted now. Each press of a sign-in button allows only one
   * sign-in, so the next call returns false.
   */
  async consume(): Promise<boolean> {
    const isPending = await signInAttempt.isOpen();
    await localStorageService.removeItem("sign-in-requested-at");
    return isPending;
  },

  /** Returns the start time and clears it. */
  takeStartTime(): number | undefined {
    const takenStartTime = startTime;
    startTime = undefined;
    return takenStartTime;
  },
};
