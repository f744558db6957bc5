import { createContext, useContext } from "react";

/** Information about the host app, the app that the user is typing into. */
export interface KeyboardContextValue {
  /** Whether the keyboard has identified the host app. Once true, this stays true. */
  isReady: boolean;
  /** Whether the host app is Talvoran's own main app. */
  isSelfApp: boolean;
  keyboardId: string;
  hostAppBundleId: string;
  returnType?: number;
}

/**
 * Values that change while the user types. They are separate from `KeyboardContextValue`, so that
 * fewer components re-render.
 */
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
