import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * The field written in, as the host last reported it. A password field (`keyboardType` 7)
 * reports no text: all three parts are empty, here and in every event.
 */
export interface HostInputContext {
  /** `EditorInfo.packageName` */
  hostAppBundleId: string;
  /**
   * 7 for every kind of password field, 4 for e-mail addresses, 6 for web addresses, else 0. Every
   * read and event has the type of that moment: an app may turn a field into a password field while
   * it has the focus, and the keyboard then deletes what it has stored of it.
   *
   * A field that has been a password field stays one until another field gets the focus, since
   * users make a password visible and go on typing. Android then restarts the input. Apps that draw
   * all their fields in one view, such as browsers, also restart it for another field: take it for
   * the same one if its text is as long as before.
   */
  keyboardType: number;
  /** The action in `EditorInfo.imeOptions`; 0 if Return starts a new line. */
  returnType: number;
  /** May be cut at its beginning, but not within a character. */
  textBeforeCursor: string;
  /** Always complete. */
  selectedText: string;
  /** May be cut at its end, but not within a character. */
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

/**
 * An edit by the keyboard gives `onTextWillChange`, `onKeyboardAction`, the result of the call and
 * `onTextDidChange`, in this order.
 */
export interface KeyboardServiceEvents {
  /**
   * Both show events come when the keyboard appears and when another field gets the focus: at each
   * `onStartInputView`, also with `restarting`, since browsers restart the input for another field.
   * Otherwise, the keyboard takes that for the same one: if it is a password field, a dictation
   * into the field before it would be deleted like a spoken password.
   */
  onKeyboardWillShow: KeyboardVisibilityEvent;
  onKeyboardDidShow: KeyboardVisibilityEvent;
  /**
   * Both hide events come when the keyboard disappears (`onWindowHidden`) or its service ends, and
   * before the show events for another app. `onNativeTouchCancel` for the fingers on the keyboard
   * comes first.
   */
  onKeyboardWillHide: KeyboardVisibilityEvent;
  onKeyboardDidHide: KeyboardVisibilityEvent;
  /** Before an edit. When the host changes its text itself, as soon as Android reports it. */
  onTextWillChange: Partial<HostInputContext>;
  /**
   * After each edit and `adjustTextPosition`, also where nothing changed: a caret at the
   * end that was to go further. The host's own doing counts only when it changed something.
   * One that is too busy tells of a change without the text.
   *
   * Android reports changes by `onUpdateSelection`, and by `onUpdateExtractedText` if the service
   * has called `getExtractedText` for the field, with `GET_EXTRACTED_TEXT_MONITOR`. Compare the
   * field with the last event: Android also reports the keyboard's own edits.
   */
  onTextDidChange: Partial<HostInputContext>;
  onKeyboardAction: { action: KeyboardAction };
  /** The touch events come before React Native's view gets the touch. */
  onNativeTouchStart: NativeTouchEvent;
  onNativeTouchMove: NativeTouchEvent;
  onNativeTouchEnd: NativeTouchEvent;
  onNativeTouchCancel: NativeTouchEvent;
}

/**
 * Only the keyboard has it. Any operation may reject while no field has the focus.
 *
 * Edits also reject until the keyboard has heard of a new field: otherwise, text for the field
 * before would fall into this one. On Android, send the show events, then allow edits again in
 * `runOnJSQueueThread { runOnNativeModulesQueueThread { … } }`. This code runs after all calls that
 * the keyboard made for the field before.
 */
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
  /**
   * As many presses of backspace: each takes the selection or one grapheme cluster as Unicode
   * defines them. The keyboard counts in the same way.
   */
  deleteBackward(count: number): Promise<void>;
  adjustTextPosition(offset: number): Promise<void>;
  setMarkedText(text: string, caretOffset: number, selectionLength: number): Promise<void>;
  unmarkText(): Promise<void>;
  /** `InputMethodService.sendKeyChar('\n')` */
  performReturnAction(): Promise<void>;
  openURL(url: string): Promise<void>;
  /** False on Android. */
  isMainAppSuspended(): Promise<boolean>;
  /** Does nothing on Android. */
  setNeedReinitialization(): Promise<void>;
}

export const KeyboardServiceModule =
  TurboModuleRegistry.get<KeyboardServiceModuleSpec>("KeyboardServiceModule");
