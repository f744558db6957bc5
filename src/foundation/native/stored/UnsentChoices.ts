/** What somebody has chosen and the server has not heard of, under the server's names. */
export interface UnsentChoices {
  "user_info.locale"?: string;
  "translation_settings.target_languages"?: string[];
}
