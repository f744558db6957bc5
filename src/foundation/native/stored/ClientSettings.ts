/**
 * Groups of settings that are synchronized between all devices of a user, by their names on the
 * server.
 */
export type SettingsCategory = "keyboard_settings";

export type CategoryData = Record<string, unknown>;

export interface CategorySnapshot extends CategoryData {
  /** Version of the settings on the server; 0 or missing if the server has none yet. */
  updated_at?: number | null;
}

/** An edit that the server hasn't confirmed yet. */
export interface PendingWrite {
  /** Unique for each edit. Missing in edits that older versions have stored. */
  id?: string;
  /** The settings before and after the edit, as the user saw them. */
  baseData: CategoryData;
  intendedData: CategoryData;
}
