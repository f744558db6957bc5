/** Settings that somebody has on all of their phones, by the server's name for each group. */
export type SettingsCategory = "keyboard_settings";

export type CategoryData = Record<string, unknown>;

export interface CategorySnapshot extends CategoryData {
  /** The server's version; 0 or none before it has one. */
  updated_at?: number | null;
}

/** An edit that the server has not confirmed yet. */
export interface PendingWrite {
  /** Another one for each edit; none in those of older versions. */
  id?: string;
  /** What was shown before and after it. */
  baseData: CategoryData;
  intendedData: CategoryData;
}
