import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * The field written in, as the host last reported it. A password field (`keyboardType` 7)
 * reports no text: all three parts are empty, here and in every event.
 */
export interface HostInputContext {
  hostAppBundleId: string;
  keyboardType: number;
  returnType: number;
  textBeforeCursor: string;
  selectedText: string;
  textAfterCursor: string;
  /** Only on iOS: whether the keyboard may reach the network and the main app's data. */
  hasFullAccess?: boolean;
}

export interface KeyboardVisibilityEvent {
  keyboardId: string;
  hostAppBundleId: string;
  returnType: number;
}

export interface NativeTouch {
  id: number;
  /** Layout points from the keyboard's top left corner. */
  x: number;
  y: number;
}

/** Holds only the fingers that changed. */
export interface NativeTouchEvent {
  keyboardId: string;
  touches: NativeTouch[];
}

export type KeyboardAction = "text" | "backspace" | "primary" | "markedText";

export interface KeyboardServiceEvents {
  onKeyboardWillShow: KeyboardVisibilityEvent;
  onKeyboardDidShow: KeyboardVisibilityEvent;
  onKeyboardWillHide: KeyboardVisibilityEvent;
  onKeyboardDidHide: KeyboardVisibilityEvent;
  onTextWillChange: Partial<HostInputContext>;
  /**
   * After each edit and `adjustTextPosition`, also where nothing changed: a caret at the
   * end that was to go further. The host's own doing counts only when it changed something.
   * One that is too busy tells of a change without the text.
   */
  onTextDidChange: Partial<HostInputContext>;
  onKeyboardAction: { action: KeyboardAction };
  onNativeTouchStart: NativeTouchEvent;
  onNativeTouchMove: NativeTouchEvent;
  onNativeTouchEnd: NativeTouchEvent;
  onNativeTouchCancel: NativeTouchEvent;
}

/** Only the keyboard has it. Any operation may reject while no field has the focus. */
export interface KeyboardServiceModuleSpec extends TurboModule {
  getInputContext(): Promise<HostInputContext>;
  getHostAppBundleId(): Promise<string>;
  getSelectedText(): Promise<string>;
  getTextBeforeCursor(): Promise<string>;
  getTextAfterCursor(): Promise<string>;
  getReturnType(): Promise<number>;
  /** Tells the truth about a password field too. */
  hasInputText(): Promise<boolean>;
  hasDarkColorScheme(): Promise<boolean>;
  /** Replaces the composing text, else the selection, else inserts at the caret. */
  insertText(text: string): Promise<void>;
  /** As many presses of backspace: each takes the selection or one grapheme cluster. */
  deleteBackward(count: number): Promise<void>;
  adjustTextPosition(offset: number): Promise<void>;
  setMarkedText(text: string, caret: number, selected: number): Promise<void>;
  unmarkText(): Promise<void>;
  performReturnAction(): Promise<void>;
  openURL(address: string): Promise<void>;
  isMainAppSuspended(): Promise<boolean>;
  setNeedReinitialization(): Promise<void>;
}

export const KeyboardServiceModule =
  TurboModuleRegistry.get<KeyboardServiceModuleSpec>("KeyboardServiceModule");
