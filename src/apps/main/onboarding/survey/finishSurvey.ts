import { reportFailure } from "../../../../foundation/errorReporting";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import type { SurveyAnswers } from "../../../../services/account/survey/sendSurvey";
import { resetNavigation } from "../../shell/navigation/resetNavigation";

/**
 * Submits the answers, and then opens the main screen. Opens it even if the server can't be
 * reached.
 */
export async function finishSurvey(answers: SurveyAnswers): Promise<void> {
  await onboardingSurveyActions.submitOnboardingSurvey(answers);
  try {
    await appSettingsActions.updateAppSettings({ hasFinishOnboarding: true });
  } catch (error) {
    reportFailure("[Survey] mark onboarding finished after submit failed", error);
  }
  resetNavigation();
}
