import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardOptOut,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";
import { newOptOut } from "./optOut";
import { readKeyboardSettings } from "./readKeyboardSettings";

/** Makes the edit that leads from `base` to `intended` again, on top of what the server has. */
export function rebaseKeyboardSettings(edit: {
  base: CategoryData;
  intended: CategoryData;
  serverData: CategoryData;
}): KeyboardSettingsSnapshot {
  const [base, intended, server] = [edit.base, edit.intended, edit.serverData].map((settings) => {
    const { enabled_keyboards: list, opted_out_keyboards: optOuts } =
      readKeyboardSettings(settings);
    return { list, optOuts };
  });
  if (!base || !intended || !server) throw new Error("A rebase needs three lists.");
  const now = new Date();
  const removed = base.list.filter(({ id }) => !has(intended.list, id));
  const added = intended.list.filter(({ id }) => !has(base.list, id));

  const merged = server.list.filter(({ id }) => !has(removed, id));
  const optOuts: Record<string, KeyboardOptOut> = { ...server.optOuts };
  for (const { id } of removed) optOuts[id] = intended.optOuts[id] ?? newOptOut(now);
  for (const entry of added) {
    if (has(merged, entry.id)) continue;
    delete optOuts[entry.id];
    merged.push(entry);
  }

  const byId = new Map(merged.map((entry) => [entry.id, entry]));
  const inOrder = intended.list.flatMap(({ id }) => byId.get(id) ?? []);
  return {
    schema_version: 1,
    enabled_keyboards: [...inOrder, ...merged.filter(({ id }) => !has(intended.list, id))],
    opted_out_keyboards: Object.fromEntries(
      Object.entries(optOuts).filter(
        ([, { opt_out_until }]) => !(new Date(opt_out_until).getTime() <= now.getTime()),
      ),
    ),
  };
}

const has = (entries: KeyboardAppEntry[], id: string) => entries.some((entry) => entry.id === id);
