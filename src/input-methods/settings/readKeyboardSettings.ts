import * as v from "valibot";
import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardOptOut,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";

const Entry = v.looseObject({ id: v.string(), type: v.string() });
const OptOut = v.looseObject({ opt_out_until: v.string() });

type Lists = Required<Pick<KeyboardSettingsSnapshot, "enabled_keyboards" | "opted_out_keyboards">>;

/**
 * Other phones have written them, with any version of the app. Whatever is no
 * keyboard is left out: it would take the others along.
 */
export function readKeyboardSettings(settings: CategoryData): Lists {
  const { enabled_keyboards, opted_out_keyboards } = settings;
  const list: unknown[] = Array.isArray(enabled_keyboards) ? enabled_keyboards : [];
  return {
    enabled_keyboards: list.filter((each) => v.is(Entry, each)) as KeyboardAppEntry[],
    opted_out_keyboards: Object.fromEntries(
      Object.entries(Object(opted_out_keyboards)).filter(([, optOut]) => v.is(OptOut, optOut)),
    ) as Record<string, KeyboardOptOut>,
  };
}
