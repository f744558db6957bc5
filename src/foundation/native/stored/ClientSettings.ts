/**
 * Categories of settings that are synced between all of a user's devices. These names are defined
 * by the server.
 */
export type SettingsCategory = "keyboard_settings";

export type CategoryData = Record<string, unknown>;

export interface CategorySnapshot extends CategoryData {
  /**
   * Version number of the settings on the server. 0 or missing if the server has no settings, or if
   * they haven't been loaded yet.
   */
  updated_at?: number | null;
}

/** The user's edits that the server hasn't accepted yet, combined into one. */
export interface PendingWrite {
  /** Unique ID that changes with each further edit. Missing in records from older app versions. */
  id?: string;
  /** The settings before and after the edits. */
  baseData: CategoryData;
  intendedData: CategoryData;
}
