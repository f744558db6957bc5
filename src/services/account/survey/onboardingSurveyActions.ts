import { reportFailure } from "../../../foundation/errorReporting";
import { localStorageService } from "../../../foundation/storage/localStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { createAuthGuard } from "../../auth/authChanges";
import type { SurveyAnswers } from "./sendSurvey";
import { userSurveyService } from "./userSurveyService";

/** While it is there, nobody is asked again. */
const MARK = "user-survey-onboarding-submitted";
const ATTEMPTS = 5;
const FIRST_PAUSE = 2000;

async function submitWithRetry(answers: SurveyAnswers): Promise<void> {
  const isSamePerson = createAuthGuard();
  for (let attempt = 1; isSamePerson(); attempt++) {
    const result = await userSurveyService.submitOnboardingSurvey(answers);
    if (result.success) return;
    console.warn(`[USER] submitSurvey attempt ${attempt}/${ATTEMPTS} failed`, result.message);
    if (attempt === ATTEMPTS) return;
    await promiseDelay(FIRST_PAUSE * 2 ** (attempt - 1));
  }
}

export const onboardingSurveyActions = {
  /** Asks the server. False without an answer: what the phone knows stays. */
  async refreshOnboardingSurveySubmitted(
    asked = userSurveyService.fetchOnboardingSurveys(),
  ): Promise<boolean> {
    const isSamePerson = createAuthGuard();
    try {
      const answered = await asked;
      if (!answered || !isSamePerson()) return false;
      if (answered.surveys.length) await localStorageService.setItem(MARK, true);
      else await localStorageService.removeItem(MARK);
      return true;
    } catch (error) {
      reportFailure("[USER] refreshOnboardingSurveySubmitted error", error);
      return false;
    }
  },

  async checkOnboardingSurveySubmitted(): Promise<boolean> {
    try {
      return Boolean(await localStorageService.getItem(MARK));
    } catch (error) {
      reportFailure("[USER] checkOnboardingSurveySubmitted error", error);
      return false;
    }
  },

  /** Ends as soon as the phone knows; the server learns of it beside that. */
  async submitOnboardingSurvey(answers: SurveyAnswers): Promise<void> {
    await localStorageService.setItem(MARK, true);
    fireAndForget(submitWithRetry(answers));
  },
};
