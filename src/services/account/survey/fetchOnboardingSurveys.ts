import * as v from "valibot";
import type { ApiRequestOptions } from "../../api/apiTypes";
import { requestService } from "../../api/requestService";
import { createResponseSchema } from "../../api/responseSchemas";

export const SURVEY_TYPE_ONBOARDING = "onboarding_survey";

const SurveysSchema = v.looseObject({ surveys: v.array(v.unknown()) });

/**
 * Fetches the onboarding surveys that the user has submitted on any device. Returns undefined if
 * there is no valid response.
 */
export async function fetchOnboardingSurveys(
  options: ApiRequestOptions = {},
): Promise<{ surveys: unknown[] } | undefined> {
  const request = {
    ...options,
    method: "POST",
    params: { survey_type: SURVEY_TYPE_ONBOARDING },
  };
  const response = await requestService.fetch(
    "/user/get_user_surveys",
    request,
    createResponseSchema(SurveysSchema),
  );
  return response.success ? response.data.data : undefined;
}
