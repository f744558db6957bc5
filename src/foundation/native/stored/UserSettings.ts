export interface UserSettings {
  /** How each dictated language is written: "pt" as "pt-PT" or as "pt-BR". */
  outputLanguages: Record<string, string>;
  /** Those of them that the server has not judged yet. */
  unsent?: Record<string, string>;
}
