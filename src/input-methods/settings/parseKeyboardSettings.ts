import * as v from "valibot";
import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardOptOut,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";

const KeyboardEntrySchema = v.looseObject({ id: v.string(), type: v.string() });
const KeyboardOptOutSchema = v.looseObject({ opt_out_until: v.string() });

type KeyboardLists = Required<
  Pick<KeyboardSettingsSnapshot, "enabled_keyboards" | "opted_out_keyboards">
>;

/**
 * Validates keyboard settings, because they may come from any version of the app on another device.
 * Removes invalid entries and duplicates. If a keyboard is both enabled and marked as removed, it
 * stays enabled.
 */
export function parseKeyboardSettings(settings: CategoryData): KeyboardLists {
  const { enabled_keyboards, opted_out_keyboards } = settings;
  const storedEntries: unknown[] = Array.isArray(enabled_keyboards) ? enabled_keyboards : [];
  const entries = storedEntries.filter((entry) =>
    v.is(KeyboardEntrySchema, entry),
  ) as KeyboardAppEntry[];
  const entriesById = new Map(entries.toReversed().map((entry) => [entry.id, entry]));
  return {
    enabled_keyboards: entries.filter((entry) => entriesById.get(entry.id) === entry),
    opted_out_keyboards: Object.fromEntries(
      Object.entries(Object(opted_out_keyboards)).filter(
        ([id, optOut]) => v.is(KeyboardOptOutSchema, optOut) && !entriesById.has(id),
      ),
    ) as Record<string, KeyboardOptOut>,
  };
}
