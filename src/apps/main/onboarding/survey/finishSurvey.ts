import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { onboardingSurveyActions } from "../../../../services/account/onboardingSurveyActions";
import type { SurveyAnswers } from "../../../../services/account/requests/sendSurvey";
import { restartPages } from "../../shell/signIn/restartPages";

/** The last answer opens the app, whether or not the server hears of it now. */
export async function finishSurvey(answers: SurveyAnswers): Promise<void> {
  await onboardingSurveyActions.submitOnboardingSurvey(answers);
  try {
    await appSettingsActions.updateAppSettings({ hasFinishOnboarding: true });
  } catch (error) {
    console.error("[Survey] mark onboarding finished after submit failed", error);
  }
  restartPages();
}
