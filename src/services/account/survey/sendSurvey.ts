import * as v from "valibot";
import { requestService } from "../../api/requestService";
import { SURVEY_TYPE_ONBOARDING } from "./fetchOnboardingSurveys";

/** The selected answer to each question. */
export interface SurveyAnswers {
  how_did_you_hear_about_us: string;
  which_option_best_describes_your_role: string;
}

export interface SurveyMetadata {
  environment: "production";
  event_source: "iOS" | "Android";
  talvoran_app_version: string;
  locale: string;
}

/** The server has stored the survey only if its response contains a `survey_id`. */
const SurveyResponseSchema = v.looseObject({
  status: v.literal("OK"),
  data: v.looseObject({ survey_id: v.union([v.pipe(v.string(), v.nonEmpty()), v.number()]) }),
});

export const sendSurvey = (payload: SurveyAnswers, metadata: SurveyMetadata) =>
  requestService.fetch(
    "/user/submit_survey",
    { method: "POST", params: { survey_type: SURVEY_TYPE_ONBOARDING, payload, metadata } },
    SurveyResponseSchema,
  );
