import { createContext, useContext } from "react";

/** The app in which the user writes, as far as the keyboard knows it. */
export interface KeyboardContextValue {
  /** The host is settled. Never goes back to false. */
  isReady: boolean;
  /** The user writes in Talvoran's own main app. */
  isSelfApp: boolean;
  keyboardId: string;
  hostAppBundleId: string;
  returnType?: number;
}

/** What changes while the user writes; apart from the above, so that fewer views redraw. */
export interface InputContextValue {
  selectedText: string;
  hasText: boolean;
  textBeforeCursor?: string;
  textAfterCursor?: string;
}

export const KeyboardContext = createContext<KeyboardContextValue>({
  isReady: false,
  isSelfApp: false,
  keyboardId: "",
  hostAppBundleId: "",
});

export const InputContext = createContext<InputContextValue>({
  selectedText: "",
  hasText: false,
  textBeforeCursor: "",
  textAfterCursor: "",
});

export const useKeyboardContext = () => useContext(KeyboardContext);
export const useInputContext = () => useContext(InputContext);
