import { CLIENT_SETTINGS_VERSION_CONFLICT } from "../../src/foundation/protocol";
import { ApiError } from "../ApiError";
import { type Paths, recordIn } from "../calls";
import { isRecord } from "../json";

/** In which variants a dictated language can be written. */
const OUTPUT_VARIANTS: Record<string, string[]> = {
  en: ["en-US", "en-GB"],
  zh: ["zh-CN", "zh-HK", "zh-TW"],
  es: ["es-MX", "es-ES", "es-US"],
  fr: ["fr-FR", "fr-CA"],
  pt: ["pt-PT", "pt-BR"],
};

const VOICE_ALONE = { schema_version: 1, enabled_keyboards: [{ id: "voice", type: "voice" }] };

export const SETTINGS_PATHS: Paths = {
  "GET /user/get_dictation_settings": ({ accounts }, { account }) => ({
    data: { dictation_settings: { output_language_map: accounts.outputLanguages(account) } },
  }),

  "POST /user/set_dictation_settings": ({ accounts }, { account, body }) => {
    const map = recordIn(body, "output_language_map");
    for (const [language, variant] of Object.entries(map)) {
      const variants = Object.hasOwn(OUTPUT_VARIANTS, language) ? OUTPUT_VARIANTS[language] : [];
      if (!variants?.includes(String(variant))) {
        throw new ApiError(400, "This language is not available.");
      }
    }
    accounts.setOutputLanguages(account, map);
    return {};
  },

  "POST /user/sync_client_settings": ({ accounts }, { account, body }) => {
    // Only what the server knows is answered.
    if (!isRecord(body.keyboard_settings)) return {};
    const { version, settings } = accounts.keyboardSettings(account);
    return { data: { keyboard_settings: { updated_at: version, data: settings } } };
  },

  "POST /user/set_keyboard_settings": ({ accounts }, { account, body, rule }) => {
    const settings = recordIn(body, "keyboard_settings");
    if (!Array.isArray(settings.enabled_keyboards)) {
      throw new ApiError(400, "These keyboards could not be saved.");
    }
    if (rule?.conflict) {
      const elsewhere = accounts.keyboardSettings(account).settings ?? VOICE_ALONE;
      accounts.setKeyboardSettings(account, elsewhere);
    }
    const stored = accounts.keyboardSettings(account);
    if (stored.settings && stored.version !== (body.local_updated_at ?? 0)) {
      throw new ApiError(409, "These settings have been changed on another phone.", {
        code: CLIENT_SETTINGS_VERSION_CONFLICT,
        server_updated_at: stored.version,
        server_data: stored.settings,
      });
    }
    const written = accounts.setKeyboardSettings(account, settings);
    return { data: { updated_at: written.version, keyboard_settings: written.settings } };
  },
};
