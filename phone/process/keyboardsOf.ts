import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../src/foundation/native/stored/KeyboardSettings";

/** Somebody's settings with the page for speaking and these keyboards, such as "de-DE:qwertz". */
export function keyboardsOf(ids: string[]): KeyboardSettingsSnapshot {
  const typing = ids.map((id): KeyboardAppEntry => {
    const [locale = "", input_method = ""] = id.split(":");
    const [language = ""] = locale.split("-");
    return { id: `ime:${id}`, type: "ime", language, locale, input_method };
  });
  return {
    schema_version: 1,
    enabled_keyboards: [{ id: "voice", type: "voice" }, ...typing],
    opted_out_keyboards: {},
  };
}
