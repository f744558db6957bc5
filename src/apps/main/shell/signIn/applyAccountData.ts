import { TIME_UNITS } from "../../../../foundation/configConstants";
import { LocaleModule } from "../../../../foundation/native/LocaleModule";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { adjustActions } from "../../../../services/account/attribution/adjustActions";
import { funcControlActions } from "../../../../services/account/funcControl/funcControlState";
import { metricsService } from "../../../../services/account/reports/metricsService";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import type { userSurveyService } from "../../../../services/account/survey/userSurveyService";
import { userSettingsActions } from "../../../../services/account/userSettingsState";
import { createSameAuthCheck, waitForAuthChange } from "../../../../services/auth/authChanges";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { onboardingSampleActions } from "../../onboarding/exercises/onboardingSample";
import { signInAttempt } from "./signInAttempt";
import { signInProgress } from "./signInProgress";

/** An account counts as new if it was created within this time of the start of the sign-in. */
const MAX_NEW_ACCOUNT_AGE_MS = 5 * TIME_UNITS.MINUTE;

interface AccountDataRequests {
  /** The user's account data, or null if it couldn't be loaded. */
  account: UserInfo | null | Promise<UserInfo | null>;
  surveys: ReturnType<typeof userSurveyService.fetchOnboardingSurveys>;
  /** Resolves when the sign-in should stop waiting for the responses. */
  timeout: Promise<null>;
}

/**
 * Updates the onboarding, settings and history of a user who has just signed in. If the server
 * responds too late, `resumeSignIn()` applies the data later.
 */
export async function applyAccountData(
  { account: accountRequest, surveys, timeout }: AccountDataRequests,
  updateOnboarding: (account: UserInfo | null) => Promise<void>,
): Promise<void> {
  const isSameAuth = createSameAuthCheck();
  const timeoutOrAuthChange = Promise.race([timeout, waitForAuthChange()]).then(() => null);
  const surveyRefresh = onboardingSurveyActions.refreshOnboardingSurveySubmitted(surveys);

  const account = await Promise.race([accountRequest, timeoutOrAuthChange]);
  if (!isSameAuth()) return;
  await updateOnboarding(account);
  if (account) {
    fireAndForget(metricsService.reportAttribution("click_login_attribution_debug"));
    fireAndForget(trackRegistration(account));
  }
  refreshUserData();

  const hasSurveys = await Promise.race([surveyRefresh, timeoutOrAuthChange]);
  if (account && hasSurveys && isSameAuth()) await signInProgress.setFinished();
}

async function trackRegistration({ created_at, adjust_user_key }: UserInfo): Promise<void> {
  if (!created_at) return;
  const startTime = signInAttempt.takeStartTime();
  if (startTime === undefined) return;
  if (adjust_user_key) await adjustActions.setAdjustUserKey(adjust_user_key);
  const accountAgeMs = Math.abs(Date.parse(created_at) - startTime);
  if (accountAgeMs <= MAX_NEW_ACCOUNT_AGE_MS) await adjustActions.trackAdjustRegister();
}

/** Refreshes the rest of the user's data in the background. */
function refreshUserData(): void {
  fireAndForget(refreshUserSettings());
  fireAndForget(funcControlActions.refreshFuncControlInfo());
  fireAndForget(clientSettingsActions.refreshFromServerOnLogin());
  fireAndForget(onboardingSampleActions.refreshOnboardingSample());
  fireAndForget(voiceHistoryActions.reloadHistory());
}

/**
 * Refreshes the language variants, such as "en-GB" for English. If the account has no variant for
 * the device's language, adds the device's variant.
 */
async function refreshUserSettings(): Promise<void> {
  const [locale] = await LocaleModule.getLocales();
  await userSettingsActions.refreshUserSettings(locale?.languageTag);
}
