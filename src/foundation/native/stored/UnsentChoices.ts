/**
 * Settings that the user has changed, but the server hasn't accepted yet. The keys are the server's
 * names for these settings.
 */
export interface UnsentChoices {
  "user_info.locale"?: string;
  "translation_settings.target_languages"?: string[];
}
