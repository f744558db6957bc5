import { AppState } from "react-native";
import { browserViewService } from "../../../../foundation/browserViewService";
import { TIME_UNITS } from "../../../../foundation/configConstants";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { LocaleModule } from "../../../../foundation/native/LocaleModule";
import type { AuthInfo, UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { t } from "../../../../i18n/i18n";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { adjustActions } from "../../../../services/account/attribution/adjustActions";
import { funcControlActions } from "../../../../services/account/funcControl/funcControlState";
import { metricsService } from "../../../../services/account/reports/metricsService";
import { fetchAccountOf } from "../../../../services/account/requests/fetchUserRecord";
import { withAuth } from "../../../../services/account/requests/withAuth";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import { userSurveyService } from "../../../../services/account/survey/userSurveyService";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { userSettingsActions } from "../../../../services/account/userSettingsState";
import { createAuthGuard, nextAuthChange } from "../../../../services/auth/authChanges";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { GlobalFeedback } from "../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { onboardingSampleActions } from "../../onboarding/exercises/onboardingSample";
import { isAnswered, onboardingActions } from "../../onboarding/onboardingActions";
import { routeQueue } from "../firstRoute/routeQueue";
import { resetNavigation } from "../navigation/resetNavigation";
import { clearPreviousUserData, hasLocalUserData } from "./localUserData";
import { finishScheduledDeletionOf } from "./scheduledDeletions";
import { hasCredentials, signInRequest } from "./signInRequest";
import { pendingSignOut, signOut } from "./signOut";
import { usedSignIns } from "./usedSignIns";

/** Who has an account since the button was pressed, or nearly, has made it for the app. */
const NEW_ACCOUNT = 5 * TIME_UNITS.MINUTE;
/** The box that lay over everything is gone by then. */
const BEFORE_RESTART = 200;
const UNFINISHED = "sign-in-unfinished";

/** Nobody looks at a spinner for longer. */
const PATIENCE = 8 * TIME_UNITS.SECOND;
/** Unless nobody but the server can let them in. */
const LONG_PATIENCE = 30 * TIME_UNITS.SECOND;
const endOf = (patience: number) => promiseDelay(patience).then(() => null);

let running: Promise<void> | null = null;

/**
 * Completes a sign-in with what the link has brought. Never throws. Where its person
 * goes is decided only after it: by then the phone knows what they have learnt.
 */
export async function signIn(link?: Partial<AuthInfo>): Promise<void> {
  const isSamePerson = createAuthGuard();
  // The link also brings the app to the front, which looks for a sign-in to go on with.
  await running;
  if (!isSamePerson()) return;
  await once(async () => {
    if (!hasCredentials(link) || !(await withRetries(signInRequest.take))) return;
    GlobalFeedback.loading("");
    browserViewService.dismiss();
    await routeQueue.run(() => complete(link));
  });
}

async function complete(link: AuthInfo): Promise<void> {
  let isStillIn = () => false;
  const patience = endOf(PATIENCE);
  try {
    if (AppState.currentState === "active") fireAndForget(keyboardStatusService.switchKeyboard());
    const answer = askTwice(() => fetchAccountOf(link));
    // Two answers come as soon as one.
    const surveys = userSurveyService.fetchOnboardingSurveys(withAuth(link));
    let account = await Promise.race([answer, patience]);
    if (!account && (await hasLocalUserData(link.user_id))) {
      account = await Promise.race([answer, endOf(LONG_PATIENCE - PATIENCE)]);
    }
    // One may have begun while the server was asked.
    await pendingSignOut();
    if (account === "refused") throw new Error("The server knows nobody by this link.");
    // Anybody can write an id into a link: what lies here is shown to nobody on its word.
    if (!account && (await hasLocalUserData(link.user_id))) {
      GlobalToast.error(t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
      return;
    }
    await enter(link, account);
    isStillIn = createAuthGuard();
    await settle(account, patience, onboardingActions.resetOnboardingWithUserInfo, surveys);
    // The server may only have been slow.
    if (!account) fireAndForget(answer.then((late) => late && comeBackAfterSignIn()));
  } catch (error) {
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
    throw error;
  } finally {
    GlobalFeedback.close();
  }
  await promiseDelay(BEFORE_RESTART);
  if (isStillIn()) resetNavigation();
}

/**
 * The server has not answered, or the app was closed in the middle of it: whoever has
 * finished before is not taken for new. True when that changes where they belong.
 */
export async function resumeSignIn(): Promise<boolean> {
  let isElsewhere = false;
  await once(async () => {
    const unfinished = await localStorageService.getItem(UNFINISHED);
    const auth = unfinished && (await userInfoActions.getUserInfo())?.auth;
    if (!auth) return;
    const isStillIn = createAuthGuard();
    const patience = endOf(PATIENCE);
    if (unfinished === auth.user_id) {
      const asking = askTwice(() => fetchAccountOf(auth));
      const answer = await Promise.race([asking, patience, nextAuthChange()]);
      if (!answer || !isStillIn()) return;
      if (answer === "refused") return signOut();
      await withRetries(() => localStorageService.setItem(UNFINISHED, true));
    }
    const account = askTwice(async () => {
      const record = isStillIn() ? await userInfoActions.refreshUserInfo() : null;
      return isAnswered(record) ? record : null;
    });
    await settle(account, patience, async (known) => {
      isElsewhere = known !== null && (await onboardingActions.passOverExercises(known));
    });
  });
  return isElsewhere;
}

/** Goes on with a sign-in, and to where its person belongs by then. */
export async function resumeAndReroute(): Promise<void> {
  if (await resumeSignIn()) resetNavigation();
}

/** A sign-in can only be resumed after the running one has ended. */
async function comeBackAfterSignIn(): Promise<void> {
  await running;
  await resumeAndReroute();
}

async function once(work: () => Promise<void>): Promise<void> {
  if (running) return;
  running = work().catch((error) => reportFailure("[AUTH] The sign-in has failed:", error));
  await running;
  running = null;
}

async function enter(auth: AuthInfo, account: UserInfo | null): Promise<void> {
  await withRetries(() => finishScheduledDeletionOf(auth.user_id));
  await withRetries(() => clearPreviousUserData(auth.user_id));
  await withRetries(() => localStorageService.setItem(UNFINISHED, account ? true : auth.user_id));
  await withRetries(() => usedSignIns.add(auth));
  await userInfoActions.enter(auth, account);
}

/**
 * Brings what the account holds to the phone. Once the record is stored the person is
 * in, whatever cannot be learnt of them: each start and each return asks for that again.
 */
async function settle(
  answer: UserInfo | null | Promise<UserInfo | null>,
  patience: Promise<null>,
  placeThem: (account: UserInfo | null) => Promise<void>,
  surveys = userSurveyService.fetchOnboardingSurveys(),
): Promise<void> {
  const isStillIn = createAuthGuard();
  const end = Promise.race([patience, nextAuthChange()]).then(() => null);
  const survey = onboardingSurveyActions.refreshOnboardingSurveySubmitted(surveys);
  const account = await Promise.race([answer, end]);
  if (!isStillIn()) return;
  await placeThem(account);
  if (account) {
    fireAndForget(metricsService.reportAttribution("click_login_attribution_debug"));
    fireAndForget(trackRegistration(account));
  }
  bringUpToDate();
  const isComplete = (await Promise.race([survey, end])) && account !== null;
  if (isComplete && isStillIn())
    await withRetries(() => localStorageService.removeItem(UNFINISHED));
}

/** Null without an answer. The first request may only have taught the phone what time it is. */
async function askTwice<Answer>(ask: () => Promise<Answer | null>): Promise<Answer | null> {
  return (await ask()) ?? ask();
}

async function trackRegistration({ created_at, adjust_user_key }: UserInfo): Promise<void> {
  if (!created_at) return;
  const startedAt = signInRequest.takeStart();
  if (startedAt === undefined) return;
  if (adjust_user_key) await adjustActions.setAdjustUserKey(adjust_user_key);
  const distance = Math.abs(Date.parse(created_at) - startedAt);
  if (distance <= NEW_ACCOUNT) await adjustActions.trackAdjustRegister();
}

/** An account that has no variant of the phone's language yet gets the phone's. */
async function refreshSettings(): Promise<void> {
  const [locale] = await LocaleModule.getLocales();
  await userSettingsActions.refreshUserSettings(locale?.languageTag);
}

/** Nobody waits for these. */
function bringUpToDate(): void {
  fireAndForget(refreshSettings());
  fireAndForget(funcControlActions.refreshFuncControlInfo());
  fireAndForget(clientSettingsActions.refreshFromServerOnLogin());
  fireAndForget(onboardingSampleActions.refreshOnboardingSample());
  fireAndForget(voiceHistoryActions.reloadHistory());
}
