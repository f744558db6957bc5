/**
 * Categories of settings that are synced between all of a user's devices. These names are defined
 * by the server.
 */
export type SettingsCategory = "keyboard_settings";

export type CategoryData = Record<string, unknown>;

export interface CategorySnapshot extends CategoryData {
  /**
   * Version number of the settings on the server. 0 or missing if the server has no settings yet.
   */
  updated_at?: number | null;
}

/** An edit that the server hasn't accepted yet. */
export interface PendingWrite {
  /** Unique ID of the edit. Missing if an older version of the app has stored the edit. */
  id?: string;
  /** The settings before and after the edit, as displayed to the user. */
  baseData: CategoryData;
  intendedData: CategoryData;
}
