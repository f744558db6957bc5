import * as v from "valibot";
import type { ApiRequestOptions } from "../../api/apiTypes";
import { responseWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

export const SURVEY_TYPE_ONBOARDING = "onboarding_survey";

const Surveys = v.looseObject({ surveys: v.array(v.unknown()) });

/** What this person has answered, on whichever phone; undefined without an answer. */
export async function fetchOnboardingSurveys(
  options: ApiRequestOptions = {},
): Promise<{ surveys: unknown[] } | undefined> {
  const request = {
    ...options,
    method: "POST",
    params: { survey_type: SURVEY_TYPE_ONBOARDING },
  };
  const reply = await requestService.fetch(
    "/user/get_user_surveys",
    request,
    responseWith(Surveys),
  );
  return reply.success ? reply.data.data : undefined;
}
