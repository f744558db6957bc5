import { ApiError } from "../ApiError";
import { type Routes, requireString } from "../RouteHandler";

export const USER_ROUTES: Routes = {
  "GET /user/get_user_info": async ({ accounts }, { accountId }) => ({
    data: await accounts.getUserRecord(accountId),
  }),

  "POST /user/update_settings": ({ accounts }, { accountId, body }) => {
    const languages = body["translation_settings.target_languages"];
    const locale = body["user_info.locale"];
    if (Array.isArray(languages)) {
      accounts.updateUserRecord(accountId, {
        translation_settings: { target_languages: languages.map(String) },
      });
    } else if (typeof locale === "string") {
      accounts.updateUserRecord(accountId, { locale });
    } else {
      throw new ApiError(400, "This setting does not exist.");
    }
    return {};
  },

  "POST /user/update_onboarding": ({ accounts }, { accountId, body }) => {
    const platform = requireString(body, "platform");
    if (platform !== "android" && platform !== "ios") {
      throw new ApiError(400, "This platform does not exist.");
    }
    accounts.finishOnboarding(accountId, platform);
    return {};
  },

  "POST /user/delete_account": ({ accounts, sockets }, { accountId }) => {
    accounts.delete(accountId);
    sockets.closeForDeletedAccount(accountId);
    return {};
  },

  "POST /user/usage_stats": ({ accounts }, { accountId }) => ({
    data: { voice_transcription: accounts.getUsage(accountId) },
  }),
};
