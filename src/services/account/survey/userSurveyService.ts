import { TALVORAN_APP_VERSION } from "../../../foundation/configConstants";
import { LocaleModule } from "../../../foundation/native/LocaleModule";
import { IS_IOS } from "../../../foundation/platformConstants";
import {
  getStorageInterfaceLanguageTags,
  SYSTEM_LANGUAGE_TAG,
} from "../../../i18n/interfaceLanguageChoice";
import { fetchOnboardingSurveys } from "./fetchOnboardingSurveys";
import { type SurveyAnswers, type SurveyMetadata, sendSurvey } from "./sendSurvey";

export type SurveySubmitResult = { success: true } | { success: false; message: string };

const DEFAULT_ERROR_MESSAGE = "[USER] submitSurvey failed";

/** Sends and fetches the two-question survey at the end of the onboarding. */
export class UserSurveyService {
  readonly fetchOnboardingSurveys = fetchOnboardingSurveys;

  /** Sends the answers once, without retrying. Never rejects. */
  async submitOnboardingSurvey(payload: SurveyAnswers): Promise<SurveySubmitResult> {
    let message: string;
    try {
      const result = await sendSurvey(payload, await this.buildUserProfileSurveyMetadata());
      if (result.success) return { success: true };
      message = result.message;
    } catch (error) {
      message = error instanceof Error ? error.message : "";
    }
    return { success: false, message: message || DEFAULT_ERROR_MESSAGE };
  }

  async buildUserProfileSurveyMetadata(): Promise<SurveyMetadata> {
    const [interfaceLanguage] = await getStorageInterfaceLanguageTags();
    const [systemLocale] = await LocaleModule.getLocales();
    return {
      environment: "production",
      event_source: IS_IOS ? "iOS" : "Android",
      talvoran_app_version: TALVORAN_APP_VERSION,
      locale:
        (interfaceLanguage !== SYSTEM_LANGUAGE_TAG && interfaceLanguage) ||
        systemLocale?.languageTag ||
        "",
    };
  }
}

export const userSurveyService = new UserSurveyService();
