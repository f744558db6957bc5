import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";
import { toKeyboardEntry } from "../../../../input-methods/settings/keyboardEntries";
import {
  keyboardSettingsActions,
  useKeyboardSettingsState,
} from "../../../../input-methods/settings/keyboardSettingsState";
import { createPerUserStore } from "../../../../services/auth/createPerUserStore";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { moveEntry } from "./rowLayout";

/** The keyboard list with the user's unsaved changes applied. Null if there are none. */
const usePendingKeyboardList = createPerUserStore<{ entries: KeyboardAppEntry[] | null }>({
  entries: null,
});

let changeCount = 0;

export function useKeyboardList(): KeyboardAppEntry[] {
  const stored = useKeyboardSettingsState(({ entries }) => entries);
  return usePendingKeyboardList(({ entries }) => entries) ?? stored;
}

export const getKeyboardList = (): KeyboardAppEntry[] =>
  usePendingKeyboardList.getState().entries ?? useKeyboardSettingsState.getState().entries;

/**
 * Updates the displayed list immediately, and stores the change in the background. If storing
 * fails, the list reverts to the stored state.
 */
function updateKeyboardList(update: (entries: KeyboardAppEntry[]) => KeyboardAppEntry[]): void {
  const previous = getKeyboardList();
  const entries = update(previous);
  usePendingKeyboardList.setState({ entries });
  runWithErrorToast(saveKeyboardList(entries, previous, ++changeCount));
}

async function saveKeyboardList(
  entries: KeyboardAppEntry[],
  previous: KeyboardAppEntry[],
  changeNumber: number,
): Promise<void> {
  try {
    await keyboardSettingsActions.setKeyboards(entries, previous);
  } finally {
    // Only the latest write may clear the pending list. After an older write, the list may still
    // contain newer changes.
    if (changeNumber === changeCount) usePendingKeyboardList.setState({ entries: null });
  }
}

const hasEntry = (entries: KeyboardAppEntry[], id: string) =>
  entries.some((entry) => entry.id === id);

export const keyboardListActions = {
  /**
   * Sorts the keyboards in the order of `ids`. Keyboards that another device has added in the
   * meantime move to the end of the list.
   */
  reorder: (ids: string[]) =>
    updateKeyboardList((entries) => {
      const orderedEntries = ids.flatMap((id) => entries.find((entry) => entry.id === id) ?? []);
      return [...orderedEntries, ...entries.filter(({ id }) => !ids.includes(id))];
    }),

  /** Moves a keyboard down by `offset` positions, or up if `offset` is negative. */
  move: (id: string, offset: number) =>
    updateKeyboardList((entries) => {
      const index = entries.findIndex((entry) => entry.id === id) + offset;
      return moveEntry(entries, id, Math.max(0, index));
    }),

  remove: (id: string) =>
    updateKeyboardList((entries) => entries.filter((entry) => entry.id !== id)),

  /**
   * Adds a keyboard. If the language has several input methods, the new one replaces the installed
   * one.
   */
  add: (method: InputMethod) =>
    updateKeyboardList((entries) => {
      const { id, locale } = method;
      const newEntry = toKeyboardEntry(method);
      if (!hasMultipleInputMethodVariants(locale)) {
        return hasEntry(entries, id) ? entries : [...entries, newEntry];
      }
      const isSameLanguage = (entry: KeyboardAppEntry) =>
        entry.type === "ime" && entry.locale === locale;
      const index = entries.findIndex(isSameLanguage);
      const otherEntries = entries.filter((entry) => !isSameLanguage(entry));
      return otherEntries.toSpliced(index < 0 ? otherEntries.length : index, 0, newEntry);
    }),
};
