import { ApiError } from "../ApiError";
import { type Paths, textIn } from "../calls";

export const USER_PATHS: Paths = {
  "GET /user/get_user_info": async ({ accounts }, { account }) => ({
    data: await accounts.userRecord(account),
  }),

  "POST /user/update_settings": ({ accounts }, { account, body }) => {
    const languages = body["translation_settings.target_languages"];
    const locale = body["user_info.locale"];
    if (Array.isArray(languages)) {
      accounts.changeUserRecord(account, {
        translation_settings: { target_languages: languages.map(String) },
      });
    } else if (typeof locale === "string") {
      accounts.changeUserRecord(account, { locale });
    } else {
      throw new ApiError(400, "There is no such setting.");
    }
    return {};
  },

  "POST /user/update_onboarding": ({ accounts }, { account, body }) => {
    const platform = textIn(body, "platform");
    if (platform !== "android" && platform !== "ios") {
      throw new ApiError(400, "There is no such platform.");
    }
    accounts.finishOnboarding(account, platform);
    return {};
  },

  "POST /user/delete_account": ({ accounts, sockets }, { account }) => {
    accounts.delete(account);
    sockets.accountIsGone(account);
    return {};
  },

  "POST /user/usage_stats": ({ accounts }, { account }) => ({
    data: { voice_transcription: accounts.usage(account) },
  }),
};
