import { CLIENT_SETTINGS_VERSION_CONFLICT } from "../../src/foundation/protocol";
import { ApiError } from "../ApiError";
import { isRecord } from "../json";
import { type Routes, requireRecord } from "../RouteHandler";

/** The regional variants that the user can choose for dictated text, by language. */
const OUTPUT_LANGUAGE_VARIANTS: Record<string, string[]> = {
  en: ["en-US", "en-GB"],
  zh: ["zh-CN", "zh-HK", "zh-TW"],
  es: ["es-MX", "es-ES", "es-US"],
  fr: ["fr-FR", "fr-CA"],
  pt: ["pt-PT", "pt-BR"],
};

const VOICE_ONLY_KEYBOARD_SETTINGS = {
  schema_version: 1,
  enabled_keyboards: [{ id: "voice", type: "voice" }],
};

export const SETTINGS_ROUTES: Routes = {
  "GET /user/get_dictation_settings": ({ accounts }, { accountId }) => ({
    data: { dictation_settings: { output_language_map: accounts.getOutputLanguages(accountId) } },
  }),

  "POST /user/set_dictation_settings": ({ accounts }, { accountId, body }) => {
    const languageMap = requireRecord(body, "output_language_map");
    for (const [language, variant] of Object.entries(languageMap)) {
      const variants = Object.hasOwn(OUTPUT_LANGUAGE_VARIANTS, language)
        ? OUTPUT_LANGUAGE_VARIANTS[language]
        : [];
      if (!variants?.includes(String(variant))) {
        throw new ApiError(400, "This language is not available.");
      }
    }
    accounts.setOutputLanguages(accountId, languageMap);
    return {};
  },

  "POST /user/sync_client_settings": ({ accounts }, { accountId, body }) => {
    // Ignore all other categories of settings, because this server stores only keyboard settings.
    if (!isRecord(body.keyboard_settings)) return {};
    const { version, settings } = accounts.getKeyboardSettings(accountId);
    return { data: { keyboard_settings: { updated_at: version, data: settings } } };
  },

  "POST /user/set_keyboard_settings": ({ accounts }, { accountId, body, rule }) => {
    const settings = requireRecord(body, "keyboard_settings");
    if (!Array.isArray(settings.enabled_keyboards)) {
      throw new ApiError(400, "These keyboards could not be saved.");
    }
    if (rule?.conflict) {
      const conflictingSettings =
        accounts.getKeyboardSettings(accountId).settings ?? VOICE_ONLY_KEYBOARD_SETTINGS;
      accounts.setKeyboardSettings(accountId, conflictingSettings);
    }
    const stored = accounts.getKeyboardSettings(accountId);
    if (stored.settings && stored.version !== (body.local_updated_at ?? 0)) {
      throw new ApiError(409, "These settings have been changed on another device.", {
        code: CLIENT_SETTINGS_VERSION_CONFLICT,
        server_updated_at: stored.version,
        server_data: stored.settings,
      });
    }
    const saved = accounts.setKeyboardSettings(accountId, settings);
    return { data: { updated_at: saved.version, keyboard_settings: saved.settings } };
  },
};
