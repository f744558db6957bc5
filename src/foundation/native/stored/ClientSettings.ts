/** Settings that somebody has on all of their phones, by the server's name for each group. */
export type SettingsCategory = "keyboard_settings";

export type CategoryData = Record<string, unknown>;

export interface CategorySnapshot extends CategoryData {
  /** The server's version; 0 or none before it has one. */
  updated_at?: number | null;
}

/** An edit that the server has not confirmed yet. */
export interface PendingWrite {
  /** What the server is to have. */
  intendedData: CategoryData;
  /** What the edit started from, and the server's version of that. */
  baseData: CategoryData;
  localUpdatedAt: number;
  /** How often the edit has met a newer version. */
  retryCount: number;
}
