import * as v from "valibot";
import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardOptOut,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";

const EntrySchema = v.looseObject({ id: v.string(), type: v.string() });
const OptOutSchema = v.looseObject({ opt_out_until: v.string() });

type KeyboardLists = Required<
  Pick<KeyboardSettingsSnapshot, "enabled_keyboards" | "opted_out_keyboards">
>;

/**
 * Validates keyboard settings, which may come from another device with any version of the app.
 * Invalid entries are removed, so that the others remain usable. Duplicates are removed as well,
 * and enabled keyboards aren't marked as removed.
 */
export function parseKeyboardSettings(settings: CategoryData): KeyboardLists {
  const { enabled_keyboards, opted_out_keyboards } = settings;
  const storedEntries: unknown[] = Array.isArray(enabled_keyboards) ? enabled_keyboards : [];
  const entries = storedEntries.filter((entry) => v.is(EntrySchema, entry)) as KeyboardAppEntry[];
  const entriesById = new Map(entries.toReversed().map((entry) => [entry.id, entry]));
  return {
    enabled_keyboards: entries.filter((entry) => entriesById.get(entry.id) === entry),
    opted_out_keyboards: Object.fromEntries(
      Object.entries(Object(opted_out_keyboards)).filter(
        ([id, optOut]) => v.is(OptOutSchema, optOut) && !entriesById.has(id),
      ),
    ) as Record<string, KeyboardOptOut>,
  };
}
