export interface UserSettings {
  /** The selected variant of each dictated language, such as "pt-PT" or "pt-BR" for "pt". */
  outputLanguages: Record<string, string>;
  /** The variants that the server hasn't accepted or rejected yet. */
  unsent?: Record<string, string>;
}
