import { reportFailure } from "../../../foundation/errorReporting";
import { localStorageService } from "../../../foundation/storage/localStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { createSameAuthCheck } from "../../auth/authChanges";
import type { SurveyAnswers } from "./sendSurvey";
import { userSurveyService } from "./userSurveyService";

/** While this key has a value, the app doesn't show the survey again. */
const SURVEY_SUBMITTED_KEY = "user-survey-onboarding-submitted";
const MAX_SUBMIT_ATTEMPTS = 5;
const FIRST_RETRY_DELAY_MS = 2000;

async function submitWithRetry(answers: SurveyAnswers): Promise<void> {
  const isSameAuth = createSameAuthCheck();
  for (let attempt = 1; isSameAuth(); attempt++) {
    const result = await userSurveyService.submitOnboardingSurvey(answers);
    if (result.success) return;
    console.warn(
      `[USER] submitSurvey attempt ${attempt}/${MAX_SUBMIT_ATTEMPTS} failed`,
      result.message,
    );
    if (attempt === MAX_SUBMIT_ATTEMPTS) return;
    await promiseDelay(FIRST_RETRY_DELAY_MS * 2 ** (attempt - 1));
  }
}

export const onboardingSurveyActions = {
  /**
   * Asks the server whether the user has submitted the survey, and stores the result. Returns false
   * if this fails, or if the user signs out in the meantime. The stored result then remains
   * unchanged.
   */
  async refreshOnboardingSurveySubmitted(
    surveysRequest = userSurveyService.fetchOnboardingSurveys(),
  ): Promise<boolean> {
    const isSameAuth = createSameAuthCheck();
    try {
      const response = await surveysRequest;
      if (!response || !isSameAuth()) return false;
      if (response.surveys.length) await localStorageService.setItem(SURVEY_SUBMITTED_KEY, true);
      else await localStorageService.removeItem(SURVEY_SUBMITTED_KEY);
      return true;
    } catch (error) {
      reportFailure("[USER] refreshOnboardingSurveySubmitted error", error);
      return false;
    }
  },

  async checkOnboardingSurveySubmitted(): Promise<boolean> {
    try {
      return Boolean(await localStorageService.getItem(SURVEY_SUBMITTED_KEY));
    } catch (error) {
      reportFailure("[USER] checkOnboardingSurveySubmitted error", error);
      return false;
    }
  },

  /** Stores that the user has submitted the survey, and sends the answers in the background. */
  async submitOnboardingSurvey(answers: SurveyAnswers): Promise<void> {
    await localStorageService.setItem(SURVEY_SUBMITTED_KEY, true);
    fireAndForget(submitWithRetry(answers));
  },
};
