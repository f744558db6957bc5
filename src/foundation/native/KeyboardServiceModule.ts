import { type TurboModule, TurboModuleRegistry } from "react-native";

/**
 * The focused text field and its text, as last reported by the host app. For password fields
 * (`keyboardType` 7), `textBeforeCursor`, `selectedText` and `textAfterCursor` must always be
 * empty, also in events.
 */
export interface HostInputContext {
  /** `EditorInfo.packageName` */
  hostAppBundleId: string;
  /**
   * 7 for password fields of any kind, 4 for e-mail addresses, 6 for web addresses, otherwise 0.
   * Every call and event must contain the current type, because an app may turn the focused field
   * into a password field. The keyboard then deletes what it has stored about the field.
   *
   * A password field must keep type 7 until another field gets the focus, even if the user makes
   * the password visible and continues typing. Android restarts the input in that case. But some
   * apps, such as browsers, draw all their fields in a single view, and restart the input when the
   * user moves to another field. So after a restart, treat the field as the same one only if its
   * text still has the same length.
   */
  keyboardType: number;
  /** The Return key's action from `EditorInfo.imeOptions`, or 0 if the key inserts a line break. */
  returnType: number;
  /** Long text may be truncated at the start, but never in the middle of a character. */
  textBeforeCursor: string;
  /** Never truncated. */
  selectedText: string;
  /** Long text may be truncated at the end, but never in the middle of a character. */
  textAfterCursor: string;
  /**
   * Whether the user has granted Full Access (iOS only). Without it, the keyboard can't use the
   * network or the main app's data.
   */
  hasFullAccess?: boolean;
}

export interface KeyboardVisibilityEvent {
  keyboardId: string;
  hostAppBundleId: string;
  returnType: number;
}

export interface NativeTouch {
  id: number;
  /** Position in points, relative to the keyboard's top left corner. */
  x: number;
  y: number;
}

/** `touches` contains only the fingers whose state has changed. */
export interface NativeTouchEvent {
  keyboardId: string;
  touches: NativeTouch[];
}

export type KeyboardAction = "text" | "backspace" | "primary" | "markedText";

/**
 * When the keyboard edits the text, send `onTextWillChange` and `onKeyboardAction`, then resolve
 * the call, then send `onTextDidChange`.
 */
export interface KeyboardServiceEvents {
  /**
   * Both show events must be sent when the keyboard appears and when another field gets the focus.
   * On Android, send them at each `onStartInputView`, even if `restarting` is true, because
   * browsers only restart the input when the user moves to another field.
   *
   * Without these events, the keyboard would mistake the new field for the previous one. If the new
   * field is a password field, the keyboard would then treat the last dictation as a spoken
   * password and delete it.
   */
  onKeyboardWillShow: KeyboardVisibilityEvent;
  onKeyboardDidShow: KeyboardVisibilityEvent;
  /**
   * Both hide events must be sent when the keyboard disappears (`onWindowHidden`), when its service
   * ends, and before the show events for a field in another app. Before the hide events, send
   * `onNativeTouchCancel` for all fingers on the keyboard.
   */
  onKeyboardWillHide: KeyboardVisibilityEvent;
  onKeyboardDidHide: KeyboardVisibilityEvent;
  /**
   * Sent before each edit by the keyboard. If the host app changes the text itself, this event is
   * sent as soon as Android reports the change.
   */
  onTextWillChange: Partial<HostInputContext>;
  /**
   * Sent after each edit and each `adjustTextPosition`, even if nothing has changed, for example
   * because the caret was already at the end of the text. If the host app changes the text or the
   * selection itself, the event is sent only if something has really changed. If the host app is
   * too busy to return its text, send the event without text.
   *
   * Android reports changes through `onUpdateSelection`. It also calls `onUpdateExtractedText` if
   * the service has called `getExtractedText` with `GET_EXTRACTED_TEXT_MONITOR`. Android reports
   * the keyboard's own edits in the same way, so compare the field with the last event that was
   * sent.
   */
  onTextDidChange: Partial<HostInputContext>;
  onKeyboardAction: { action: KeyboardAction };
  /** Touch events must be sent before React Native's views receive the touch. */
  onNativeTouchStart: NativeTouchEvent;
  onNativeTouchMove: NativeTouchEvent;
  onNativeTouchEnd: NativeTouchEvent;
  onNativeTouchCancel: NativeTouchEvent;
}

/**
 * Reads and edits the focused text field. Only the keyboard needs this module. All functions may
 * reject while no field has the focus.
 *
 * When another field gets the focus, edits must reject until the keyboard has received the show
 * events. Otherwise, text for the previous field would be inserted into the new one. On Android,
 * first send the show events, then allow edits again in
 * `runOnJSQueueThread { runOnNativeModulesQueueThread { … } }`. This code runs after all calls that
 * the keyboard has already made for the previous field.
 */
export interface KeyboardServiceModuleSpec extends TurboModule {
  getInputContext(): Promise<HostInputContext>;
  getHostAppBundleId(): Promise<string>;
  getSelectedText(): Promise<string>;
  getTextBeforeCursor(): Promise<string>;
  getTextAfterCursor(): Promise<string>;
  getReturnType(): Promise<number>;
  /**
   * Whether the field contains any text. Must also be correct for password fields, whose text isn't
   * reported.
   */
  hasInputText(): Promise<boolean>;
  hasDarkColorScheme(): Promise<boolean>;
  /**
   * Replaces the composing text or, if there is none, the selected text. If there is neither,
   * inserts the text at the caret.
   */
  insertText(text: string): Promise<void>;
  /**
   * Presses Backspace `count` times. Each press deletes the selection or, if nothing is selected,
   * one grapheme cluster as defined by Unicode. The keyboard relies on this definition when it
   * counts characters.
   */
  deleteBackward(count: number): Promise<void>;
  adjustTextPosition(offset: number): Promise<void>;
  setMarkedText(text: string, caretOffset: number, selectionLength: number): Promise<void>;
  unmarkText(): Promise<void>;
  /** On Android: `InputMethodService.sendKeyChar('\n')`. */
  performReturnAction(): Promise<void>;
  openURL(url: string): Promise<void>;
  /** Always false on Android. */
  isMainAppSuspended(): Promise<boolean>;
  /** Does nothing on Android. */
  setNeedReinitialization(): Promise<void>;
}

export const KeyboardServiceModule =
  TurboModuleRegistry.get<KeyboardServiceModuleSpec>("KeyboardServiceModule");
