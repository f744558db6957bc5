export interface UserSettings {
  /** The user's regional variant for each dictation language, such as "pt-BR" for "pt". */
  outputLanguages: Record<string, string>;
  /** Selected variants that the server hasn't accepted or rejected yet. */
  unsent?: Record<string, string>;
}
