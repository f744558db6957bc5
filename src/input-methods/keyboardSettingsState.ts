import { create } from "zustand";
import { isDeepEqual } from "../foundation/isDeepEqual";
import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";
import { sharedStorageService } from "../foundation/storage/sharedStorageService";
import { getInputMethodByView } from "./inputMethods";

export interface KeyboardSettingsState {
  /** In the order of the pages. Holds at least the voice entry. */
  entries: KeyboardAppEntry[];
}

export const VOICE_KEYBOARD_ENTRY: KeyboardAppEntry = { id: "voice", type: "voice" };

export const FALLBACK_KEYBOARD_ENTRY: KeyboardAppEntry = {
  id: "ime:en-US:qwerty",
  type: "ime",
  language: "en",
  locale: "en-US",
  input_method: "qwerty",
};

export const useKeyboardSettingsState = create<KeyboardSettingsState>()(() => ({
  entries: [VOICE_KEYBOARD_ENTRY, FALLBACK_KEYBOARD_ENTRY],
}));

/** Reads the user's own list. Without one, the pages stay as they are. */
export async function syncKeyboardSettings(): Promise<void> {
  const stored = await sharedStorageService.getItem("clientSettings.keyboard_settings");
  if (!stored?.enabled_keyboards) return;
  const entries = normalizeKeyboardSettingsEntries(stored.enabled_keyboards);
  // The same list again would draw the pages anew.
  if (!isDeepEqual(entries, useKeyboardSettingsState.getState().entries)) {
    useKeyboardSettingsState.setState({ entries });
  }
}

/** Keyboards that this version does not know stay stored, and have no page. */
export function normalizeKeyboardSettingsEntries(entries: KeyboardAppEntry[]): KeyboardAppEntry[] {
  const known = entries.filter((entry) => entry.type === "voice" || getInputMethodByView(entry));
  return known.some(({ type }) => type === "voice") ? known : [VOICE_KEYBOARD_ENTRY, ...known];
}
