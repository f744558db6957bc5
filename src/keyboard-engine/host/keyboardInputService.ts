import { onNativeEvent } from "../../foundation/native/events";
import {
  type KeyboardServiceEvents,
  KeyboardServiceModule,
  type KeyboardServiceModuleSpec,
} from "../../foundation/native/KeyboardServiceModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { EditQueue, type EditSource } from "./EditQueue";
import { type FieldTypeSource, FocusedField } from "./FocusedField";
import { PendingChanges } from "./PendingChanges";

export type KeyboardInputEventName = keyof KeyboardServiceEvents;
type EventHandler<Name extends KeyboardInputEventName> = (
  payload: KeyboardServiceEvents[Name],
) => void;

/**
 * After a pause of at least this length between two touches, the keyboard reads the field again,
 * because the user may have tapped in the host app.
 */
const MIN_PAUSE_BEFORE_FIELD_REFRESH_MS = 250;
/** Usual maximum delay between reading a newly focused field and receiving its focus event. */
const FOCUS_EVENT_DELAY_MS = 50;

interface Subscription {
  remove(): void;
}

/**
 * Gives the typing pages direct access to native keyboard events, because they handle raw touch
 * events themselves.
 */
export const KeyboardInputEventEmitter = {
  addListener: <Name extends KeyboardInputEventName>(name: Name, handler: EventHandler<Name>) =>
    onNativeEvent(name, handler),
};

function requireKeyboardModule() {
  if (!KeyboardServiceModule)
    throw new Error("Only the keyboard can access the host app's text field.");
  return KeyboardServiceModule;
}

/**
 * Provides the keyboard's only access to the host app's text field. Any operation may reject, and
 * the host app reports changes late. README.md in this folder explains how to change the field.
 */
export class KeyboardInputService {
  readonly #listeners = new Set<Subscription & { name: string; handler: unknown }>();
  readonly #editQueue = new EditQueue();
  readonly #pendingChanges = new PendingChanges();
  readonly #focusedField = new FocusedField(async () => requireKeyboardModule().getInputContext());
  #isKeyboardHidden = false;
  /**
   * `focusId` of the field that the running edit is restricted to. Null if the edit applies to any
   * field that has the focus.
   */
  #editFocusId: number | null = null;
  #editCount = 0;
  #lastTouchTime = 0;

  constructor() {
    onNativeEvent("onTextWillChange", (context) => {
      this.#pendingChanges.add();
      // Read the field's type from this event, because a slow host app sends "onTextDidChange" much
      // later.
      this.#focusedField.updateFieldType(context);
    });
    onNativeEvent("onNativeTouchStart", () => this.#refreshFieldAfterPause());
    onNativeEvent("onTextDidChange", (context) => {
      this.#pendingChanges.resolveOldest();
      this.#focusedField.handleReport(context);
    });
    onNativeEvent("onKeyboardWillShow", () => {
      this.#isKeyboardHidden = false;
      this.#pendingChanges.clear();
      this.#focusedField.handleFocus();
    });
    onNativeEvent("onKeyboardWillHide", () => {
      this.#isKeyboardHidden = true;
    });
  }

  /**
   * Reads the field when the user touches the keyboard after a pause. Some host apps clear their
   * field after sending a message, but report this only when the keyboard reads the field. The
   * report usually arrives before the user lifts the finger, so the key is applied to the current
   * text.
   */
  #refreshFieldAfterPause(): void {
    const elapsedMs = performance.now() - this.#lastTouchTime;
    this.#lastTouchTime = performance.now();
    // Reading fails if no field has the focus.
    if (elapsedMs >= MIN_PAUSE_BEFORE_FIELD_REFRESH_MS) this.getInputContext().catch(() => {});
  }

  /**
   * Runs an edit that was caused by a touch, and restricts it to the currently focused field. If
   * another field gets the focus, the rest of the edit is skipped.
   */
  async typeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    this.#editCount++;
    await this.retypeInFocusedField(performEdit);
  }

  /**
   * Like `typeInFocusedField`, but for keys that the user typed earlier. Doesn't increase
   * `editCount`.
   */
  async retypeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    const focusId = this.#focusedField.focusId;
    await this.#editQueue.enqueue("typing", async () => {
      const hasLostFocus = this.#focusedField.hasLostFocus(focusId);
      if (hasLostFocus && (await hasLostFocus)) return;
      this.#editFocusId = focusId;
      try {
        await performEdit();
      } catch (error) {
        // Ignore errors if the field has lost the focus during the edit, even if only briefly.
        if (!this.#isKeyboardHidden && focusId === this.#focusedField.focusId) throw error;
      } finally {
        this.#editFocusId = null;
      }
    });
  }

  /**
   * Runs all changes that one touch or one transcript causes in the field. Starts immediately if no
   * other edit is running, otherwise after the earlier edits. Never await another edit within an
   * edit, because both would wait forever.
   */
  edit<Result>(source: EditSource, performEdit: () => Promise<Result>): Promise<Result> {
    this.#editCount++;
    return this.#editQueue.enqueue(source, performEdit);
  }

  /** Whether the keyboard is hidden, according to the latest native event. */
  get isKeyboardHidden(): boolean {
    return this.#isKeyboardHidden;
  }

  /**
   * Number of the latest focus event. Host apps may send several focus events for the same field.
   */
  get focusId(): number {
    return this.#focusedField.focusId;
  }

  /**
   * Resolves to whether another field has received the focus since the focus event with this
   * number.
   */
  async hasLostFocus(focusId: number): Promise<boolean> {
    return this.#focusedField.hasLostFocus(focusId);
  }

  /**
   * Number of `typeInFocusedField` and `edit` calls so far, including edits that are still queued.
   */
  get editCount(): number {
    return this.#editCount;
  }

  /**
   * Source of the running edit. Null if no edit is running. Listeners of "onKeyboardAction" can
   * read it, because that event arrives before the edit ends.
   */
  get currentEditSource(): EditSource | null {
    return this.#editQueue.currentSource;
  }

  /**
   * Waits until the host app has reported all changes. Until then, reading the field may return
   * outdated text. Resolves to false if that takes longer than `timeoutMs` after the latest change.
   * Pass `MAX_HOST_DELAY_MS` if an edit based on outdated text could damage the user's text.
   */
  waitForHostReports(timeoutMs?: number): Promise<boolean> {
    return this.#pendingChanges.waitUntilEmpty(timeoutMs);
  }

  /**
   * Information about text changes by the keyboard, the user and the host app: how many were
   * started, how many were reported, and whether the last report was about one of them.
   */
  get textChangeStatus(): Pick<
    PendingChanges,
    "startedCount" | "settledCount" | "wasLastReportExpected"
  > {
    return this.#pendingChanges;
  }

  /** Estimated time that this host app needs to report a change. */
  get hostDelayMs(): number {
    return this.#pendingChanges.hostDelayMs;
  }

  /**
   * The host app's latest report about the field, for callers that can't wait until the field is
   * read.
   */
  get latestContext(): KeyboardInputContext | null {
    return this.#focusedField.latestContext;
  }

  /** The `keyboardType` of the focused field; null until the host app has reported it. */
  get fieldType(): number | null {
    return this.#focusedField.fieldType;
  }

  /**
   * Calls `listener` when a password field gets the focus, and when the focused field becomes a
   * password field.
   */
  onPasswordField(listener: (source: FieldTypeSource) => void): Subscription {
    return this.#focusedField.addListener("onPasswordField", listener);
  }

  /**
   * Waits until a pending focus event has arrived. Call this if reading the field has returned a
   * new type, because the result may belong to another field whose focus event hasn't arrived yet.
   */
  async waitForFocusEvent(): Promise<void> {
    await promiseDelay(FOCUS_EVENT_DELAY_MS);
    // On a busy device, the event arrives even later, but always before the result of another read.
    await this.getInputContext().catch(() => null);
  }

  async getInputContext(): Promise<KeyboardInputContext> {
    return this.#focusedField.readContext();
  }

  async getHostAppBundleId(): Promise<string> {
    return (await requireKeyboardModule().getHostAppBundleId()) ?? "";
  }

  async getSelectedText(): Promise<string> {
    return requireKeyboardModule().getSelectedText();
  }

  async getTextBeforeCursor(): Promise<string> {
    return requireKeyboardModule().getTextBeforeCursor();
  }

  async getTextAfterCursor(): Promise<string> {
    return requireKeyboardModule().getTextAfterCursor();
  }

  async getReturnType(): Promise<number> {
    return requireKeyboardModule().getReturnType();
  }

  async hasInputText(): Promise<boolean> {
    return requireKeyboardModule().hasInputText();
  }

  async hasDarkColorScheme(): Promise<boolean> {
    return requireKeyboardModule().hasDarkColorScheme();
  }

  // Methods that change the field. Call them only within an edit.

  /** Inserts text at the caret. Replaces the composing text or the selection, if there is one. */
  insertText(text: string): Promise<void> {
    return this.#changeField((host) => host.insertText(text));
  }

  /** Has the same effect as pressing backspace `count` times. */
  deleteBackward(count: number): Promise<void> {
    return this.#changeField((host) => host.deleteBackward(count));
  }

  /** Moves the caret by `offset` UTF-16 code units, backward if `offset` is negative. */
  adjustTextPosition(offset: number): Promise<void> {
    const movement = this.#changeField((host) => host.adjustTextPosition(offset));
    // Add the pending change here, because host apps don't announce caret movements with
    // "onTextWillChange".
    this.#pendingChanges.add();
    return movement;
  }

  setMarkedText(text: string, caretOffset: number, selectionLength: number): Promise<void> {
    return this.#changeField((host) => host.setMarkedText(text, caretOffset, selectionLength));
  }

  unmarkText(): Promise<void> {
    return this.#changeField((host) => host.unmarkText());
  }

  performReturnAction(): Promise<void> {
    return this.#changeField((host) => host.performReturnAction());
  }

  #changeField(callHost: (host: KeyboardServiceModuleSpec) => Promise<void>): Promise<void> {
    // Outside an edit, the change could happen in the middle of another edit.
    if (!this.currentEditSource)
      throw new Error("Change the host app's text field only within keyboardInputService.edit().");
    const hasLostFocus =
      this.#editFocusId !== null && this.#focusedField.hasLostFocus(this.#editFocusId);
    return hasLostFocus
      ? this.#changeIfStillFocused(hasLostFocus, callHost)
      : callHost(requireKeyboardModule());
  }

  async #changeIfStillFocused(
    hasLostFocus: true | Promise<boolean>,
    callHost: (host: KeyboardServiceModuleSpec) => Promise<void>,
  ): Promise<void> {
    if (await hasLostFocus)
      throw new Error("The text field that this was typed for has lost the focus.");
    await callHost(requireKeyboardModule());
  }

  async openURL(url: string): Promise<void> {
    await requireKeyboardModule().openURL(url);
  }

  async isMainAppSuspended(): Promise<boolean> {
    return requireKeyboardModule().isMainAppSuspended();
  }

  async setNeedReinitialization(): Promise<void> {
    await requireKeyboardModule().setNeedReinitialization();
  }

  /**
   * Always returns false, because the operating system has its own button for switching keyboards.
   */
  async needsInputModeSwitchKey(): Promise<boolean> {
    return false;
  }

  addListener<Name extends KeyboardInputEventName>(
    name: Name,
    handler: EventHandler<Name>,
  ): Subscription {
    const nativeSubscription = onNativeEvent(name, handler);
    const listener = {
      name,
      handler,
      remove: () => {
        nativeSubscription.remove();
        this.#listeners.delete(listener);
      },
    };
    this.#listeners.add(listener);
    return listener;
  }

  removeListener<Name extends KeyboardInputEventName>(
    name: Name,
    handler: EventHandler<Name>,
  ): void {
    for (const listener of this.#listeners) {
      if (listener.name === name && listener.handler === handler) listener.remove();
    }
  }
}

export const keyboardInputService = new KeyboardInputService();
