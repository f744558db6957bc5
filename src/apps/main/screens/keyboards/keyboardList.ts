import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";
import { toKeyboardEntry } from "../../../../input-methods/settings/keyboardEntries";
import {
  keyboardSettingsActions,
  useKeyboardSettingsState,
} from "../../../../input-methods/settings/keyboardSettingsState";
import { createPerUserStore } from "../../../../services/auth/accountStore";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { withMoved } from "./arrangement";

/** As the person has arranged it, until the last change is stored. */
const useUnstoredList = createPerUserStore<{ entries: KeyboardAppEntry[] | null }>({
  entries: null,
});

let changes = 0;

export function useKeyboardList(): KeyboardAppEntry[] {
  const stored = useKeyboardSettingsState(({ entries }) => entries);
  return useUnstoredList(({ entries }) => entries) ?? stored;
}

export const getKeyboardList = (): KeyboardAppEntry[] =>
  useUnstoredList.getState().entries ?? useKeyboardSettingsState.getState().entries;

/** Shows the change at once. Each is written in its turn, and one that fails is taken back. */
function change(update: (entries: KeyboardAppEntry[]) => KeyboardAppEntry[]): void {
  const previous = getKeyboardList();
  const entries = update(previous);
  useUnstoredList.setState({ entries });
  runWithErrorToast(write(entries, previous, ++changes));
}

async function write(
  entries: KeyboardAppEntry[],
  previous: KeyboardAppEntry[],
  change: number,
): Promise<void> {
  try {
    await keyboardSettingsActions.setKeyboards(entries, previous);
  } finally {
    // The end of an older write says nothing of what was changed since.
    if (change === changes) useUnstoredList.setState({ entries: null });
  }
}

const isIn = (entries: KeyboardAppEntry[], id: string) => entries.some((entry) => entry.id === id);

export const keyboardListActions = {
  /** What another phone has added meanwhile stays, at the end. */
  reorder: (ids: string[]) =>
    change((entries) => {
      const inOrder = ids.flatMap((id) => entries.find((entry) => entry.id === id) ?? []);
      return [...inOrder, ...entries.filter(({ id }) => !ids.includes(id))];
    }),

  /** So many places down, or up. */
  move: (id: string, way: number) =>
    change((entries) => {
      const place = entries.findIndex((entry) => entry.id === id) + way;
      return withMoved(entries, id, Math.max(0, place));
    }),

  remove: (id: string) => change((entries) => entries.filter((entry) => entry.id !== id)),

  /** One variant of a language takes the place of another. */
  add: (method: InputMethod) =>
    change((entries) => {
      const { id, locale } = method;
      const added = toKeyboardEntry(method);
      if (!hasMultipleInputMethodVariants(locale)) {
        return isIn(entries, id) ? entries : [...entries, added];
      }
      const isSameLanguage = (entry: KeyboardAppEntry) =>
        entry.type === "ime" && entry.locale === locale;
      const place = entries.findIndex(isSameLanguage);
      const others = entries.filter((entry) => !isSameLanguage(entry));
      return others.toSpliced(place < 0 ? others.length : place, 0, added);
    }),
};
