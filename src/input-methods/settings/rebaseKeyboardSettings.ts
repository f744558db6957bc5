import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardOptOut,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";
import { createKeyboardOptOut } from "./createKeyboardOptOut";
import { parseKeyboardSettings } from "./parseKeyboardSettings";

/**
 * Applies the user's changes (the difference between `base` and `intended`) to the server's current
 * settings.
 */
export function rebaseKeyboardSettings(edit: {
  base: CategoryData;
  intended: CategoryData;
  serverData: CategoryData;
}): KeyboardSettingsSnapshot {
  const [base, intended, server] = [edit.base, edit.intended, edit.serverData].map((settings) => {
    const { enabled_keyboards: entries, opted_out_keyboards: optOuts } =
      parseKeyboardSettings(settings);
    return { entries, optOuts };
  });
  if (!base || !intended || !server)
    throw new Error("The base, the intended or the server's settings are missing.");
  const now = new Date();
  const removedEntries = base.entries.filter(({ id }) => !hasEntry(intended.entries, id));
  const addedEntries = intended.entries.filter(({ id }) => !hasEntry(base.entries, id));

  const mergedEntries = server.entries.filter(({ id }) => !hasEntry(removedEntries, id));
  const optOuts: Record<string, KeyboardOptOut> = { ...server.optOuts };
  for (const { id } of removedEntries)
    optOuts[id] = intended.optOuts[id] ?? createKeyboardOptOut(now);
  for (const entry of addedEntries) {
    if (hasEntry(mergedEntries, entry.id)) continue;
    delete optOuts[entry.id];
    mergedEntries.push(entry);
  }

  const entriesById = new Map(mergedEntries.map((entry) => [entry.id, entry]));
  const orderedEntries = intended.entries.flatMap(({ id }) => entriesById.get(id) ?? []);
  return {
    schema_version: 1,
    enabled_keyboards: [
      ...orderedEntries,
      ...mergedEntries.filter(({ id }) => !hasEntry(intended.entries, id)),
    ],
    opted_out_keyboards: Object.fromEntries(
      Object.entries(optOuts).filter(
        ([, { opt_out_until }]) => !(new Date(opt_out_until).getTime() <= now.getTime()),
      ),
    ),
  };
}

const hasEntry = (entries: KeyboardAppEntry[], id: string) =>
  entries.some((entry) => entry.id === id);
