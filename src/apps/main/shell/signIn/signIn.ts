import { AppState } from "react-native";
import { browserViewService } from "../../../../foundation/browserViewService";
import { TIME_UNITS } from "../../../../foundation/configConstants";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { LocaleModule } from "../../../../foundation/native/LocaleModule";
import type { AuthInfo, UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { t } from "../../../../i18n/i18n";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { adjustActions } from "../../../../services/account/attribution/adjustActions";
import { funcControlActions } from "../../../../services/account/funcControl/funcControlState";
import { metricsService } from "../../../../services/account/reports/metricsService";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import { userInfoService } from "../../../../services/account/userInfoService";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { userSettingsActions } from "../../../../services/account/userSettingsState";
import { rsaCryptoService } from "../../../../services/api/rsaCryptoService";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { personChange, untilPersonChanges } from "../../../../services/person/personChanges";
import { GlobalFeedback } from "../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { onboardingSampleActions } from "../../onboarding/exercises/onboardingSample";
import { isAnswered, onboardingActions } from "../../onboarding/onboardingActions";
import { decisions } from "../firstRoute/decisions";
import { makeRoomFor } from "./leftovers";
import { restartPages } from "./restartPages";
import { hasCredentials, signInRequest } from "./signInRequest";
import { signOutUnderWay } from "./signOut";
import { usedSignIns } from "./usedSignIns";

/** Who has an account since the button was pressed, or nearly, has made it for the app. */
const NEW_ACCOUNT = 5 * TIME_UNITS.MINUTE;
/** The box that lay over everything is gone by then. */
const BEFORE_RESTART = 200;
const UNFINISHED = "sign-in-unfinished";

/** Nobody looks at a spinner for longer. */
const PATIENCE = 8 * TIME_UNITS.SECOND;

let isRunning = false;

/**
 * Completes a sign-in with what the link has brought. Never throws. Where its person
 * goes is decided only after it: by then the phone knows what they have learnt.
 */
export const signIn = (link?: Partial<AuthInfo>): Promise<void> =>
  once(async () => {
    if (!hasCredentials(link) || !(await insist(signInRequest.take))) return;
    GlobalFeedback.loading("");
    browserViewService.dismiss();
    await decisions.run(() => complete(link));
  });

async function complete(auth: AuthInfo): Promise<void> {
  let isStillIn = () => false;
  try {
    await enter(auth);
    isStillIn = untilPersonChanges();
    await settle(onboardingActions.resetOnboardingWithUserInfo);
  } catch (error) {
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
    throw error;
  } finally {
    GlobalFeedback.close();
  }
  await promiseDelay(BEFORE_RESTART);
  if (isStillIn()) restartPages();
}

/**
 * The server has not answered, or the app was closed in the middle of it: whoever has
 * finished before is not taken for new. True when that changes where they belong.
 */
export async function resumeSignIn(): Promise<boolean> {
  let isElsewhere = false;
  await once(async () => {
    if (!(await localStorageService.getItem(UNFINISHED))) return;
    if (!(await userInfoService.isLogin())) return;
    await settle(async (account) => {
      isElsewhere = account !== null && (await onboardingActions.passOverExercises(account));
    });
  });
  return isElsewhere;
}

async function once(work: () => Promise<void>): Promise<void> {
  if (isRunning) return;
  isRunning = true;
  try {
    await work();
  } catch (error) {
    reportFailure("[AUTH] The sign-in has failed:", error);
  } finally {
    isRunning = false;
  }
}

async function enter(auth: AuthInfo): Promise<void> {
  if (AppState.currentState === "active") runBeside(keyboardStatusService.switchKeyboard());
  await signOutUnderWay();
  await insist(() => makeRoomFor(auth.user_id));
  rsaCryptoService.clear();
  await insist(() => localStorageService.setItem(UNFINISHED, true));
  await insist(() => usedSignIns.add(auth));
  const { user_id, email } = auth;
  const record = { auth: { ...auth, login_time: Date.now() }, user_id, email };
  await insist(() => userInfoActions.setUserInfo(() => record));
}

/**
 * Brings what the account holds to the phone. Once the record is stored the person is
 * in, whatever cannot be learnt of them: each start and each return asks for that again.
 */
async function settle(placeThem: (account: UserInfo | null) => Promise<void>): Promise<void> {
  const isStillIn = untilPersonChanges();
  const patience = Promise.race([promiseDelay(PATIENCE), personChange()]).then(() => null);
  // Two answers come as soon as one.
  const survey = onboardingSurveyActions.refreshOnboardingSurveySubmitted();
  const account = await Promise.race([askForAccount(isStillIn), patience]);
  if (!isStillIn()) return;
  await placeThem(account);
  if (account) {
    runBeside(metricsService.reportAttribution("click_login_attribution_debug"));
    runBeside(trackRegistration(account));
  }
  bringUpToDate();
  const isComplete = (await Promise.race([survey, patience])) && account !== null;
  if (isComplete && isStillIn()) await insist(() => localStorageService.removeItem(UNFINISHED));
}

/** Null without an answer. The first request may only have taught the phone what time it is. */
async function askForAccount(isStillIn: () => boolean): Promise<UserInfo | null> {
  for (let attempt = 1; attempt <= 2 && isStillIn(); attempt++) {
    const record = await userInfoActions.refreshUserInfo().catch((error) => {
      reportFailure("[AUTH] refresh user info failed", error);
      return null;
    });
    if (isAnswered(record)) return record;
  }
  return null;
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
  runBeside(refreshSettings());
  runBeside(funcControlActions.refreshFuncControlInfo());
  runBeside(clientSettingsActions.refreshFromServerOnLogin());
  runBeside(onboardingSampleActions.refreshOnboardingSample());
  runBeside(voiceHistoryActions.reloadHistory());
}
