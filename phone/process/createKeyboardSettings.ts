import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../src/foundation/native/stored/KeyboardSettings";

/** Returns the entry in the user's keyboard list for a keyboard such as "de-DE:qwertz". */
export function createKeyboardEntry(id: string): KeyboardAppEntry {
  const [locale = "", input_method = ""] = id.split(":");
  const [language = ""] = locale.split("-");
  return { id: `ime:${id}`, type: "ime", language, locale, input_method };
}

/** Returns keyboard settings with the voice page and these keyboards. */
export function createKeyboardSettings(ids: string[]): KeyboardSettingsSnapshot {
  return {
    schema_version: 1,
    enabled_keyboards: [{ id: "voice", type: "voice" }, ...ids.map(createKeyboardEntry)],
    opted_out_keyboards: {},
  };
}
