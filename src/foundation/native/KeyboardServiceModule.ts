import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * The focused text field, as the host app last reported it. The text of a password field
 * (`keyboardType` 7) isn't reported: all three text members are empty, here and in every event.
 */
export interface HostInputContext {
  /** `EditorInfo.packageName` */
  hostAppBundleId: string;
  /**
   * 7 for every kind of password field, 4 for e-mail addresses, 6 for web addresses, otherwise 0.
   * Every call and event must contain the current type: an app may turn a field into a password
   * field while it has the focus, and the keyboard then deletes what it has stored about the field.
   *
   * A password field keeps this type until another field gets the focus, because users make a
   * password visible and continue typing. Android then restarts the input. Apps that draw all their
   * fields in one view, such as browsers, also restart the input for another field: treat it as the
   * same field if its text is as long as before.
   */
  keyboardType: number;
  /** The action in `EditorInfo.imeOptions`; 0 if the Return key starts a new line. */
  returnType: number;
  /** May be truncated at its beginning, but never within a character. */
  textBeforeCursor: string;
  /** Never truncated. */
  selectedText: string;
  /** May be truncated at its end, but never within a character. */
  textAfterCursor: string;
  /** Only on iOS: whether the keyboard may use the network and the main app's data. */
  hasFullAccess?: boolean;
}

export interface KeyboardVisibilityEvent {
  keyboardId: string;
  hostAppBundleId: string;
  returnType: number;
}

export interface NativeTouch {
  id: number;
  /** In points, from the top left corner of the keyboard. */
  x: number;
  y: number;
}

/** Contains only the fingers whose state has changed. */
export interface NativeTouchEvent {
  keyboardId: string;
  touches: NativeTouch[];
}

export type KeyboardAction = "text" | "backspace" | "primary" | "markedText";

/**
 * An edit by the keyboard causes `onTextWillChange`, `onKeyboardAction`, the result of the call and
 * `onTextDidChange`, in this order.
 */
export interface KeyboardServiceEvents {
  /**
   * Both show events are sent when the keyboard appears and when another field gets the focus. On
   * Android, send them at each `onStartInputView`, even with `restarting`, because browsers restart
   * the input for another field. Without these events, the keyboard would take the new field for
   * the previous one. If the new one is a password field, the keyboard would then delete a
   * dictation into the previous field like a spoken password.
   */
  onKeyboardWillShow: KeyboardVisibilityEvent;
  onKeyboardDidShow: KeyboardVisibilityEvent;
  /**
   * Both hide events are sent when the keyboard disappears (`onWindowHidden`), when its service
   * ends, and before the show events for another app. `onNativeTouchCancel` for all fingers on the
   * keyboard is sent before them.
   */
  onKeyboardWillHide: KeyboardVisibilityEvent;
  onKeyboardDidHide: KeyboardVisibilityEvent;
  /**
   * Sent before an edit. If the host app changes its text itself, this event is sent as soon as
   * Android reports the change.
   */
  onTextWillChange: Partial<HostInputContext>;
  /**
   * Sent after each edit and each `adjustTextPosition`, even if nothing has changed, for example
   * because the caret was already at the end. After an action of the host app itself, it is sent
   * only if something has changed. If the host app is too busy to return its text, the event
   * contains no text.
   *
   * Android reports changes by `onUpdateSelection`, and by `onUpdateExtractedText` if the service
   * has called `getExtractedText` for the field, with `GET_EXTRACTED_TEXT_MONITOR`. Compare the
   * field with the last event, because Android also reports the keyboard's own edits.
   */
  onTextDidChange: Partial<HostInputContext>;
  onKeyboardAction: { action: KeyboardAction };
  /** Touch events are sent before React Native's view receives the touch. */
  onNativeTouchStart: NativeTouchEvent;
  onNativeTouchMove: NativeTouchEvent;
  onNativeTouchEnd: NativeTouchEvent;
  onNativeTouchCancel: NativeTouchEvent;
}

/**
 * Reads and edits the focused text field. Only the keyboard needs this module. Any function may
 * reject while no field has the focus.
 *
 * Edits must also reject until the keyboard has received the show events for a new field.
 * Otherwise, text for the previous field would be inserted into the new one. On Android, allow
 * edits again after sending the show events, in
 * `runOnJSQueueThread { runOnNativeModulesQueueThread { … } }`. This code runs after all calls that
 * the keyboard has made for the previous field.
 */
export interface KeyboardServiceModuleSpec extends TurboModule {
  getInputContext(): Promise<HostInputContext>;
  getHostAppBundleId(): Promise<string>;
  getSelectedText(): Promise<string>;
  getTextBeforeCursor(): Promise<string>;
  getTextAfterCursor(): Promise<string>;
  getReturnType(): Promise<number>;
  /** Also returns the correct result for a password field, whose text isn't reported. */
  hasInputText(): Promise<boolean>;
  hasDarkColorScheme(): Promise<boolean>;
  /**
   * Replaces the composing text or, if there is none, the selection. Without either, inserts the
   * text at the caret.
   */
  insertText(text: string): Promise<void>;
  /**
   * Has the same effect as pressing Backspace `count` times. Each press deletes the selection or
   * one grapheme cluster as defined by Unicode. The keyboard counts in the same way.
   */
  deleteBackward(count: number): Promise<void>;
  adjustTextPosition(offset: number): Promise<void>;
  setMarkedText(text: string, caretOffset: number, selectionLength: number): Promise<void>;
  unmarkText(): Promise<void>;
  /** `InputMethodService.sendKeyChar('\n')` */
  performReturnAction(): Promise<void>;
  openURL(url: string): Promise<void>;
  /** Always false on Android. */
  isMainAppSuspended(): Promise<boolean>;
  /** Has no effect on Android. */
  setNeedReinitialization(): Promise<void>;
}

export const KeyboardServiceModule =
  TurboModuleRegistry.get<KeyboardServiceModuleSpec>("KeyboardServiceModule");
