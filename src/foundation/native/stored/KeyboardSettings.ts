/** A page of the keyboard: either the voice page, or a typing page for one input method. */
export type KeyboardAppEntry =
  | { id: string; type: "voice" }
  | { id: string; type: "ime"; language: string; locale: string; input_method: string };

/** A keyboard that the user has removed. It isn't re-added automatically until `opt_out_until`. */
export interface KeyboardOptOut {
  opted_out_at: string;
  opt_out_until: string;
}

/** A user's enabled keyboards, synced between all their devices. */
export type KeyboardSettingsSnapshot = {
  /**
   * Version number of the settings on the server. 0 or missing if the server has no settings, or if
   * they haven't been loaded yet.
   */
  updated_at?: number | null;
  schema_version?: number;
  /** In the same order as the keyboard's pages. */
  enabled_keyboards?: KeyboardAppEntry[];
  /** Keyboards that the user has removed, by keyboard ID. */
  opted_out_keyboards?: Record<string, KeyboardOptOut>;
};
