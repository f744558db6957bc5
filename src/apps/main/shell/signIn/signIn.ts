import { AppState } from "react-native";
import { browserViewService } from "../../../../foundation/browserViewService";
import { TIME_UNITS } from "../../../../foundation/configConstants";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import type { AuthInfo, UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { t } from "../../../../i18n/i18n";
import { fetchAccountWithAuth } from "../../../../services/account/requests/fetchUserRecord";
import { withAuth } from "../../../../services/account/requests/withAuth";
import { userSurveyService } from "../../../../services/account/survey/userSurveyService";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { createAuthGuard, waitForAuthChange } from "../../../../services/auth/authChanges";
import { GlobalFeedback } from "../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { hasAccountData, onboardingActions } from "../../onboarding/onboardingActions";
import { resetNavigation } from "../navigation/resetNavigation";
import { routeQueue } from "../routing/routeQueue";
import { applyAccountData } from "./applyAccountData";
import { clearPreviousUserData, hasLocalUserData } from "./localUserData";
import { finishScheduledDeletionOf } from "./scheduledDeletions";
import { hasCredentials, signInAttempt } from "./signInAttempt";
import { signInProgress } from "./signInProgress";
import { signOut, waitForSignOut } from "./signOut";
import { usedCredentials } from "./usedCredentials";

/** After this time, the user is signed in even if the server hasn't responded. */
const SIGN_IN_TIMEOUT_MS = 8 * TIME_UNITS.SECOND;
/** For a user with data on this device: after this time without a response, the sign-in fails. */
const IDENTITY_CHECK_TIMEOUT_MS = 30 * TIME_UNITS.SECOND;
const MAX_RETRY_DELAY_MS = 2 * TIME_UNITS.SECOND;
/** The loading indicator has closed after this time. */
const RESET_NAVIGATION_DELAY_MS = 200;

/** The sign-in that is being completed or resumed. */
let currentSignIn: Promise<void> | null = null;

/**
 * Signs in with the credentials of a link; never rejects. Other navigation waits for it in the
 * `routeQueue`, because the next page depends on the account's onboarding.
 */
export async function signIn(linkAuth?: Partial<AuthInfo>): Promise<void> {
  const isSameAuth = createAuthGuard();
  // The link has also brought the app to the foreground, which may have resumed an earlier sign-in.
  await currentSignIn;
  if (!isSameAuth()) return;
  await runExclusively(async () => {
    if (!hasCredentials(linkAuth) || !(await withRetries(signInAttempt.consume))) return;
    GlobalFeedback.loading("");
    browserViewService.dismiss();
    await routeQueue.run(() => completeSignIn(linkAuth));
  });
}

/**
 * Signs the user in, closes the loading indicator, and then opens the next page or shows an error.
 */
async function completeSignIn(linkAuth: AuthInfo): Promise<void> {
  let isSameAuth: (() => boolean) | null;
  try {
    isSameAuth = await switchToLinkedAccount(linkAuth);
  } catch (error) {
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
    throw error;
  } finally {
    GlobalFeedback.close();
  }
  if (!isSameAuth) return;
  await promiseDelay(RESET_NAVIGATION_DELAY_MS);
  if (isSameAuth()) resetNavigation();
}

/**
 * Returns a function that tells whether the user is still signed in. Returns null if the server had
 * to verify the user, but hasn't responded.
 */
async function switchToLinkedAccount(linkAuth: AuthInfo): Promise<(() => boolean) | null> {
  const timeout = createTimeout(SIGN_IN_TIMEOUT_MS);
  const identityCheckTimeout = createTimeout(IDENTITY_CHECK_TIMEOUT_MS);
  if (AppState.currentState === "active") fireAndForget(keyboardStatusService.switchKeyboard());
  const fetchAccount = () => fetchAccountWithAuth(linkAuth);
  // Not awaited yet, so that the account and the surveys are requested in parallel.
  const firstResponse = retryOnce(fetchAccount);
  const accountRequest = firstResponse.then(
    (account) => account ?? retryUntil(identityCheckTimeout, fetchAccount),
  );
  const surveys = userSurveyService.fetchOnboardingSurveys(withAuth(linkAuth));
  let account = await Promise.race([firstResponse, timeout]);
  if (!account && (await hasLocalUserData(linkAuth.user_id))) {
    account = await Promise.race([accountRequest, identityCheckTimeout]);
  }
  // The previous user's sign-out may still be in progress.
  await waitForSignOut();
  if (account === "refused")
    throw new Error("The server has rejected the credentials of the sign-in link.");
  // A link can contain any user ID, so only the server can give access to a user's local data.
  if (!account && (await hasLocalUserData(linkAuth.user_id))) {
    GlobalToast.error(t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
    return null;
  }

  await switchUser(linkAuth, account);
  const isSameAuth = createAuthGuard();
  await applyAccountData(
    { account, surveys, timeout },
    onboardingActions.resetOnboardingWithUserInfo,
  );
  if (!account) {
    // The response may still arrive.
    fireAndForget(accountRequest.then((result) => result && resumeAfterCurrentSignIn()));
  }
  return isSameAuth;
}

/** Deletes the data of a different previous user, and then signs the new user in. */
async function switchUser(auth: AuthInfo, account: UserInfo | null): Promise<void> {
  await withRetries(() => finishScheduledDeletionOf(auth.user_id));
  await withRetries(() => clearPreviousUserData(auth.user_id));
  await (account ? signInProgress.setVerified() : signInProgress.setUnverified(auth.user_id));
  await withRetries(() => usedCredentials.add(auth));
  await userInfoActions.setSignedInUser(auth, account);
}

/**
 * Resumes a sign-in that the server hasn't responded to, or that was interrupted by the end of the
 * app. Returns true if another page must open now, because the user has finished the onboarding
 * before.
 */
export async function resumeSignIn(): Promise<boolean> {
  let needsReroute = false;
  await runExclusively(async () => {
    const progress = await signInProgress.read();
    const auth = progress && (await userInfoActions.getUserInfo())?.auth;
    if (!auth) return;
    const isSameAuth = createAuthGuard();
    const timeout = createTimeout(SIGN_IN_TIMEOUT_MS);
    const isUnverified = progress === auth.user_id;
    if (isUnverified && !(await verifyUser(auth, timeout))) return;

    const accountRequest = retryOnce(async () => {
      const record = isSameAuth() ? await userInfoActions.refreshUserInfo() : null;
      return hasAccountData(record) ? record : null;
    });
    const surveys = userSurveyService.fetchOnboardingSurveys();
    await applyAccountData({ account: accountRequest, surveys, timeout }, async (account) => {
      needsReroute = account !== null && (await onboardingActions.skipExercises(account));
    });
  });
  return needsReroute;
}

/**
 * Returns whether the server has verified the user. Signs them out if it rejects their credentials.
 */
async function verifyUser(auth: AuthInfo, timeout: Promise<null>): Promise<boolean> {
  const isSameAuth = createAuthGuard();
  const accountRequest = retryOnce(() => fetchAccountWithAuth(auth));
  const account = await Promise.race([accountRequest, timeout, waitForAuthChange()]);
  if (!account || !isSameAuth()) return false;
  if (account === "refused") {
    await signOut();
    return false;
  }
  await signInProgress.setVerified();
  return true;
}

export async function resumeAndReroute(): Promise<void> {
  if (await resumeSignIn()) resetNavigation();
}

async function resumeAfterCurrentSignIn(): Promise<void> {
  await currentSignIn;
  await resumeAndReroute();
}

/** Does nothing while another sign-in is being completed or resumed. */
async function runExclusively(task: () => Promise<void>): Promise<void> {
  if (currentSignIn) return;
  currentSignIn = task().catch((error) => reportFailure("[AUTH] The sign-in failed:", error));
  await currentSignIn;
  currentSignIn = null;
}

const createTimeout = (durationMs: number) => promiseDelay(durationMs).then(() => null);

/**
 * Repeats a request that returns null. The server rejects requests with a wrong time, but its
 * response corrects the clock for the second attempt.
 */
async function retryOnce<Result>(request: () => Promise<Result | null>): Promise<Result | null> {
  return (await request()) ?? request();
}

/**
 * Repeats a request until it gets a response, with growing delays, because the device may switch
 * networks just when the user returns from the browser. Returns null after the timeout.
 */
async function retryUntil<Result>(
  timeout: Promise<null>,
  request: () => Promise<Result | null>,
): Promise<Result | null> {
  let isTimedOut = false;
  fireAndForget(timeout.then(() => (isTimedOut = true)));
  for (let delayMs = 50; ; delayMs = Math.min(delayMs * 2, MAX_RETRY_DELAY_MS)) {
    await promiseDelay(delayMs);
    const result = isTimedOut ? null : await request();
    if (result || isTimedOut) return result;
  }
}
