import { create } from "zustand";

/** A page of the keyboard: to speak, or to type by one input method. */
export type KeyboardAppEntry =
  | { id: string; type: "voice" }
  | { id: string; type: "ime"; language: string; locale: string; input_method: string };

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
