/**
 * Settings that the user has changed and the server hasn't accepted yet, by their names on the
 * server.
 */
export interface UnsentChoices {
  "user_info.locale"?: string;
  "translation_settings.target_languages"?: string[];
}
