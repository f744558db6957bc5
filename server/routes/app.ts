import { ApiError } from "../ApiError";
import { type Paths, recordIn, textIn } from "../calls";
import { aesJsonEncrypt } from "../crypto";
import { parseRecord } from "../json";
import { openTelemetry } from "../openTelemetry";

export const APP_PATHS: Paths = {
  "POST /app/metrics_mp": async ({ accounts, keys }, { body }) => {
    if (!openTelemetry(body.info, await accounts.privateKey, keys.default)) {
      throw new ApiError(400, "This report could not be opened.");
    }
    return {};
  },

  "POST /app/get_onboarding_copy_config": ({ control, keys }) => ({
    data: { data: aesJsonEncrypt(control.onboardingTexts, keys.default) },
  }),

  "POST /user/get_user_surveys": ({ accounts }, { account, body }) => ({
    data: { surveys: accounts.surveys(account, textIn(body, "survey_type")) },
  }),

  "POST /user/submit_survey": ({ accounts }, { account, body }) => {
    const answers = recordIn(body, "payload");
    return {
      data: { survey_id: accounts.addSurvey(account, textIn(body, "survey_type"), answers) },
    };
  },

  "POST /user/feedback": ({ accounts }, { account, form }) => {
    const record = parseRecord(String(form.get("data")));
    if (!record) throw new ApiError(400, "This feedback could not be read.");
    const audio = form.get("audio");
    accounts.addFeedback(account, record, audio instanceof Blob ? audio.size : 0);
    return {};
  },
};
