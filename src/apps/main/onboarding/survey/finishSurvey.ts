import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import type { SurveyAnswers } from "../../../../services/account/survey/sendSurvey";
import { resetNavigation } from "../../shell/navigation/resetNavigation";

/** The last answer opens the app, whether or not the server hears of it now. */
export async function finishSurvey(answers: SurveyAnswers): Promise<void> {
  await onboardingSurveyActions.submitOnboardingSurvey(answers);
  try {
    await appSettingsActions.updateAppSettings({ hasFinishOnboarding: true });
  } catch (error) {
    reportFailure("[Survey] mark onboarding finished after submit failed", error);
  }
  resetNavigation();
}
