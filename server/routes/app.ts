import { ApiError } from "../ApiError";
import { aesJsonEncrypt } from "../crypto";
import { decryptTelemetry } from "../decryptTelemetry";
import { parseRecord } from "../json";
import { type Routes, requireRecord, requireString } from "../RouteHandler";

export const APP_ROUTES: Routes = {
  "POST /app/metrics_mp": async ({ accounts, keys }, { body }) => {
    if (!decryptTelemetry(body.info, await accounts.privateKey, keys.default)) {
      throw new ApiError(400, "The telemetry could not be decrypted.");
    }
    return {};
  },

  "POST /app/get_onboarding_copy_config": ({ control, keys }) => ({
    data: { data: aesJsonEncrypt(control.onboardingTexts, keys.default) },
  }),

  "POST /user/get_user_surveys": ({ accounts }, { accountId, body }) => ({
    data: { surveys: accounts.getSurveys(accountId, requireString(body, "survey_type")) },
  }),

  "POST /user/submit_survey": ({ accounts }, { accountId, body }) => {
    const answers = requireRecord(body, "payload");
    return {
      data: {
        survey_id: accounts.addSurvey(accountId, requireString(body, "survey_type"), answers),
      },
    };
  },

  "POST /user/feedback": ({ accounts }, { accountId, form }) => {
    const record = parseRecord(String(form.get("data")));
    if (!record) throw new ApiError(400, "The feedback could not be read.");
    const audio = form.get("audio");
    accounts.addFeedback(accountId, record, audio instanceof Blob ? audio.size : 0);
    return {};
  },
};
