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
import { createAuthRequestOptions } from "../../../../services/account/requests/createAuthRequestOptions";
import { fetchAccountWithAuth } from "../../../../services/account/requests/fetchUserRecord";
import { userSurveyService } from "../../../../services/account/survey/userSurveyService";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { createSameAuthCheck, waitForAuthChange } from "../../../../services/auth/authChanges";
import { GlobalFeedback } from "../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { hasAccountData, onboardingActions } from "../../onboarding/onboardingActions";
import { resetNavigation } from "../navigation/resetNavigation";
import { routeQueue } from "../routing/routeQueue";
import { applyAccountData } from "./applyAccountData";
import { clearPreviousUserData, hasLocalUserData } from "./localUserData";
import { finishScheduledDeletionForUser } from "./scheduledDeletions";
import { hasCredentials, signInAttempt } from "./signInAttempt";
import { signInProgress } from "./signInProgress";
import { signOut, waitForSignOut } from "./signOut";
import { usedCredentials } from "./usedCredentials";

/**
 * How long a sign-in waits for the server. After that, the user is signed in without its response,
 * unless `IDENTITY_CHECK_TIMEOUT_MS` applies.
 */
const SIGN_IN_TIMEOUT_MS = 8 * TIME_UNITS.SECOND;
/**
 * How long a sign-in waits for the server if the device already stores data of this user. After
 * that, the sign-in fails, because only the server can verify that the data is theirs.
 */
const IDENTITY_CHECK_TIMEOUT_MS = 30 * TIME_UNITS.SECOND;
const MAX_RETRY_DELAY_MS = 2 * TIME_UNITS.SECOND;
/** How long the loading indicator takes to close. The navigation is reset afterwards. */
const RESET_NAVIGATION_DELAY_MS = 200;

/** Pending while a sign-in is being completed or resumed, otherwise null. */
let currentSignIn: Promise<void> | null = null;

/**
 * Signs in with the credentials from a link; never rejects. Runs in the `routeQueue`, so that other
 * navigation waits for it: the next screen depends on the account's onboarding state.
 */
export async function signIn(linkAuth?: Partial<AuthInfo>): Promise<void> {
  const isSameAuth = createSameAuthCheck();
  // Opening the link has brought the app to the foreground. If this has resumed an earlier sign-in,
  // wait for it.
  await currentSignIn;
  if (!isSameAuth()) return;
  await runUnlessSigningIn(async () => {
    if (!hasCredentials(linkAuth) || !(await withRetries(signInAttempt.consume))) return;
    GlobalFeedback.loading("");
    browserViewService.dismiss();
    await routeQueue.run(() => completeSignIn(linkAuth));
  });
}

/**
 * Signs the user in and closes the loading indicator. Then opens the next screen, or shows an error
 * if the sign-in has failed.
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
 * Signs the user in to the account in the link. Returns a function that checks whether they are
 * still signed in. Returns null if the server had to verify the user first, but didn't respond in
 * time.
 */
async function switchToLinkedAccount(linkAuth: AuthInfo): Promise<(() => boolean) | null> {
  const timeout = createTimeout(SIGN_IN_TIMEOUT_MS);
  const identityCheckTimeout = createTimeout(IDENTITY_CHECK_TIMEOUT_MS);
  if (AppState.currentState === "active") fireAndForget(keyboardStatusService.switchKeyboard());
  const fetchAccount = () => fetchAccountWithAuth(linkAuth);
  // Don't await this request yet, so that the surveys are requested in parallel.
  const firstResponse = retryOnceIfNull(fetchAccount);
  const accountRequest = firstResponse.then(
    (account) => account ?? retryUntilTimeout(identityCheckTimeout, fetchAccount),
  );
  const surveys = userSurveyService.fetchOnboardingSurveys(createAuthRequestOptions(linkAuth));
  let account = await Promise.race([firstResponse, timeout]);
  if (!account && (await hasLocalUserData(linkAuth.user_id))) {
    account = await Promise.race([accountRequest, identityCheckTimeout]);
  }
  // Wait for the previous user's sign-out, which may still be in progress.
  await waitForSignOut();
  if (account === "refused")
    throw new Error("The server has rejected the credentials of the sign-in link.");
  // A sign-in link can contain any user ID. So if the device stores data of this user, the server
  // has to verify the link first.
  if (!account && (await hasLocalUserData(linkAuth.user_id))) {
    GlobalToast.error(t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
    return null;
  }

  await switchUser(linkAuth, account);
  const isSameAuth = createSameAuthCheck();
  await applyAccountData(
    { account, surveys, timeout },
    onboardingActions.resetOnboardingWithUserInfo,
  );
  if (!account) {
    // If the server responds later, apply its response then.
    fireAndForget(accountRequest.then((result) => result && resumeAfterCurrentSignIn()));
  }
  return isSameAuth;
}

/**
 * Signs the user in. If another user was signed in before, first deletes their local data except
 * the history.
 */
async function switchUser(auth: AuthInfo, account: UserInfo | null): Promise<void> {
  await withRetries(() => finishScheduledDeletionForUser(auth.user_id));
  await withRetries(() => clearPreviousUserData(auth.user_id));
  await (account ? signInProgress.setVerified() : signInProgress.setUnverified(auth.user_id));
  await withRetries(() => usedCredentials.add(auth));
  await userInfoActions.setSignedInUser(auth, account);
}

/**
 * Resumes a sign-in that is still waiting for the server, or that was interrupted because the app
 * was killed. Returns true if another screen must open, because the user has already completed the
 * onboarding.
 */
export async function resumeSignIn(): Promise<boolean> {
  let needsReroute = false;
  await runUnlessSigningIn(async () => {
    const progress = await signInProgress.read();
    const auth = progress && (await userInfoActions.getUserInfo())?.auth;
    if (!auth) return;
    const isSameAuth = createSameAuthCheck();
    const timeout = createTimeout(SIGN_IN_TIMEOUT_MS);
    const isUnverified = progress === auth.user_id;
    if (isUnverified && !(await verifyUser(auth, timeout))) return;

    const accountRequest = retryOnceIfNull(async () => {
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
 * Returns true if the server accepts the user's credentials before the timeout. If it rejects them,
 * signs the user out.
 */
async function verifyUser(auth: AuthInfo, timeout: Promise<null>): Promise<boolean> {
  const isSameAuth = createSameAuthCheck();
  const accountRequest = retryOnceIfNull(() => fetchAccountWithAuth(auth));
  const account = await Promise.race([accountRequest, timeout, waitForAuthChange()]);
  if (!account || !isSameAuth()) return false;
  if (account === "refused") {
    await signOut();
    return false;
  }
  await signInProgress.setVerified();
  return true;
}

export async function resumeSignInAndNavigate(): Promise<void> {
  if (await resumeSignIn()) resetNavigation();
}

async function resumeAfterCurrentSignIn(): Promise<void> {
  await currentSignIn;
  await resumeSignInAndNavigate();
}

/** Runs the task, unless another sign-in is already being completed or resumed. */
async function runUnlessSigningIn(task: () => Promise<void>): Promise<void> {
  if (currentSignIn) return;
  currentSignIn = task().catch((error) => reportFailure("[AUTH] The sign-in failed:", error));
  await currentSignIn;
  currentSignIn = null;
}

const createTimeout = (durationMs: number) => promiseDelay(durationMs).then(() => null);

/**
 * Repeats the request once if it returns null. If the device's clock is wrong, the server rejects
 * the first attempt, but the response contains the correct time for the second one.
 */
async function retryOnceIfNull<Result>(
  request: () => Promise<Result | null>,
): Promise<Result | null> {
  return (await request()) ?? request();
}

/**
 * Repeats a request with growing delays until it succeeds, because the device may be switching
 * networks when the user returns from the browser. Returns null after the timeout.
 */
async function retryUntilTimeout<Result>(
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
