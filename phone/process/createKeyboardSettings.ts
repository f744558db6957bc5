import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../src/foundation/native/stored/KeyboardSettings";

/** Returns the settings entry for a keyboard ID such as "de-DE:qwertz". */
export function createKeyboardEntry(id: string): KeyboardAppEntry {
  const [locale = "", input_method = ""] = id.split(":");
  const [language = ""] = locale.split("-");
  return { id: `ime:${id}`, type: "ime", language, locale, input_method };
}

/** Returns keyboard settings that contain the voice page and the keyboards with these IDs. */
export function createKeyboardSettings(ids: string[]): KeyboardSettingsSnapshot {
  return {
    schema_version: 1,
    enabled_keyboards: [{ id: "voice", type: "voice" }, ...ids.map(createKeyboardEntry)],
    opted_out_keyboards: {},
  };
}
