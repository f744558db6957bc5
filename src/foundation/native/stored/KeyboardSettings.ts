/** A page of the keyboard: to speak, or to type by one input method. */
export type KeyboardAppEntry =
  | { id: string; type: "voice" }
  | { id: string; type: "ime"; language: string; locale: string; input_method: string };

/** Somebody has removed a keyboard: until then none of the automatic ones brings it back. */
export interface KeyboardOptOut {
  opted_out_at: string;
  opt_out_until: string;
}

/** Which keyboards somebody uses, on all of their phones. */
export type KeyboardSettingsSnapshot = {
  /** The server's version; 0 or none before it has one. */
  updated_at?: number | null;
  schema_version?: number;
  /** In the order of the pages. */
  enabled_keyboards?: KeyboardAppEntry[];
  /** By the id of the entry. */
  opted_out_keyboards?: Record<string, KeyboardOptOut>;
};
