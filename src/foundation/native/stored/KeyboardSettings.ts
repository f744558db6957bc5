/** A page of the keyboard: for dictation, or for typing with one input method. */
export type KeyboardAppEntry =
  | { id: string; type: "voice" }
  | { id: string; type: "ime"; language: string; locale: string; input_method: string };

/**
 * A keyboard that the user has removed. Until `opt_out_until`, it isn't added again automatically.
 */
export interface KeyboardOptOut {
  opted_out_at: string;
  opt_out_until: string;
}

/** The keyboards that a user has enabled, on all of their devices. */
export type KeyboardSettingsSnapshot = {
  /** Version of the settings on the server; 0 or missing if the server has none yet. */
  updated_at?: number | null;
  schema_version?: number;
  /** In the order of the keyboard's pages. */
  enabled_keyboards?: KeyboardAppEntry[];
  /** Keyboards that the user has removed, by the ID of their entry. */
  opted_out_keyboards?: Record<string, KeyboardOptOut>;
};
