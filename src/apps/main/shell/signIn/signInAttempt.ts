import { TIME_UNITS } from "../../../../foundation/configConstants";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const CREDENTIAL_FIELDS = ["user_id", "email", "access_token", "refresh_token"] as const;

/** Whether a link contains all credentials that a sign-in needs. */
export const hasCredentials = (linkAuth?: Partial<AuthInfo>): linkAuth is AuthInfo =>
  linkAuth !== undefined && CREDENTIAL_FIELDS.every((field) => linkAuth[field]);

/** Whether a link contains any credentials. A link without them only opens the sign-in page. */
export const isSignInLink = (linkParams: Partial<AuthInfo>): boolean =>
  CREDENTIAL_FIELDS.some((field) => field in linkParams);

const SIGN_IN_ATTEMPT_TIMEOUT_MS = TIME_UNITS.HOUR;

/**
 * When the user last pressed a sign-in button; undefined after a restart of the app, and once it
 * has been used.
 */
let startTime: number | undefined;
/**
 * The start time by `performance.now()`, because a new device may correct its clock during the
 * sign-in.
 */
let monotonicStartTime = Number.NEGATIVE_INFINITY;

/**
 * The user's request to sign in. Any web page can send the app a sign-in link, and could thereby
 * make the user dictate into an attacker's account. So a link is accepted only within an hour after
 * the user has pressed a sign-in button, even if the app was closed in between.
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

  /** Starts the hour again if the device's clock was set back. */
  async adjustToClockChange(): Promise<void> {
    const now = Date.now();
    const storedStartTime = await localStorageService.getItem("sign-in-requested-at");
    if (storedStartTime !== null && storedStartTime > now) {
      await localStorageService.setItem("sign-in-requested-at", now);
    }
  },

  /** Returns whether a sign-in is allowed. Each request allows only one. */
  async consume(): Promise<boolean> {
    const isOpen = await signInAttempt.isOpen();
    await localStorageService.removeItem("sign-in-requested-at");
    return isOpen;
  },

  /** Returns the start time once, and then undefined. */
  takeStartTime(): number | undefined {
    const takenStartTime = startTime;
    startTime = undefined;
    return takenStartTime;
  },
};
