import { onNativeEvent } from "../../foundation/native/events";
import {
  type KeyboardServiceEvents,
  KeyboardServiceModule,
  type KeyboardServiceModuleSpec,
} from "../../foundation/native/KeyboardServiceModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { EditQueue, type EditSource } from "./EditQueue";
import { FocusedField, type TypeSource } from "./FocusedField";
import { PendingChanges } from "./PendingChanges";

export type KeyboardInputEventName = keyof KeyboardServiceEvents;
type EventHandler<Name extends KeyboardInputEventName> = (
  payload: KeyboardServiceEvents[Name],
) => void;

/**
 * The field is read again after a pause of this length between touches. Users need longer to tap in
 * the host app and return to the keys.
 */
const FIELD_REFRESH_PAUSE_MS = 250;
/** The focus event of a field may arrive this long after a read has already returned that field. */
const FOCUS_EVENT_DELAY_MS = 50;

interface Subscription {
  remove(): void;
}

/** Only for the typing pages, which handle raw touch events themselves. */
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
 * The keyboard's only access to the host app's text field. README.md in this folder explains how to
 * change the field. Any operation may reject, and the host app reports changes late.
 */
export class KeyboardInputService {
  readonly #listeners = new Set<Subscription & { name: string; handler: unknown }>();
  readonly #editQueue = new EditQueue();
  readonly #pendingChanges = new PendingChanges();
  readonly #focusedField = new FocusedField(async () => requireKeyboardModule().getInputContext());
  #isKeyboardHidden = false;
  /**
   * The `focusId` of the field that the running edit is for; null if the edit applies to whichever
   * field has the focus.
   */
  #editFocusId: number | null = null;
  #editCount = 0;
  #lastTouchTime = 0;

  constructor() {
    onNativeEvent("onTextWillChange", (context) => {
      this.#pendingChanges.add();
      // This event already includes the field's type. A slow host app reports the change itself
      // much later.
      this.#focusedField.updateFieldType(context);
    });
    onNativeEvent("onNativeTouchStart", () => this.#refreshAfterPause());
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
   * Some host apps clear their field after sending its text, and report that only when the keyboard
   * reads the field. So this reads the field when the user returns from the host app. The touch
   * lasts longer than most reports take, so its key is applied to the current text.
   */
  #refreshAfterPause(): void {
    const elapsedMs = performance.now() - this.#lastTouchTime;
    this.#lastTouchTime = performance.now();
    // Reading fails if no field has the focus.
    if (elapsedMs >= FIELD_REFRESH_PAUSE_MS) this.getInputContext().catch(() => {});
  }

  /**
   * Runs an edit that a touch has caused, in the field that has the focus now. If another field
   * gets the focus, the rest of the edit is dropped.
   */
  async typeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    this.#editCount++;
    await this.retypeInFocusedField(performEdit);
  }

  /** Like `typeInFocusedField`, but for keys that were typed before: `editCount` stays the same. */
  async retypeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    const focusId = this.#focusedField.focusId;
    await this.#editQueue.enqueue("typing", async () => {
      const hasLostFocus = this.#focusedField.hasLostFocus(focusId);
      if (hasLostFocus && (await hasLostFocus)) return;
      this.#editFocusId = focusId;
      try {
        await performEdit();
      } catch (error) {
        // After the field has lost the focus, errors are expected, even if the focus has returned.
        if (!this.#isKeyboardHidden && focusId === this.#focusedField.focusId) throw error;
      } finally {
        this.#editFocusId = null;
      }
    });
  }

  /**
   * Runs everything that one touch or one text causes in the field. The edit starts immediately if
   * no other edit is running, otherwise after the earlier ones. Never wait for another edit within
   * an edit: both would wait forever.
   */
  edit<Result>(source: EditSource, performEdit: () => Promise<Result>): Promise<Result> {
    this.#editCount++;
    return this.#editQueue.enqueue(source, performEdit);
  }

  /** Whether the keyboard is hidden, according to the latest event. */
  get isKeyboardHidden(): boolean {
    return this.#isKeyboardHidden;
  }

  /** Number of the latest focus event. An app may announce the same field several times. */
  get focusId(): number {
    return this.#focusedField.focusId;
  }

  /** Whether another field has received the focus since the focus event with this number. */
  async hasLostFocus(focusId: number): Promise<boolean> {
    return this.#focusedField.hasLostFocus(focusId);
  }

  /** Number of edits so far, including those that are still queued. */
  get editCount(): number {
    return this.#editCount;
  }

  /**
   * The cause of the running edit; null if none is running. "onKeyboardAction" events arrive before
   * their edit ends.
   */
  get currentEditSource(): EditSource | null {
    return this.#editQueue.currentSource;
  }

  /**
   * Waits until the host app has reported all changes: before that, a read may return outdated
   * text. Resolves to false on timeout. Callers that could damage the text pass
   * `MAX_HOST_DELAY_MS`, which is enough for the slowest host apps.
   */
  waitForHost(timeoutMs?: number): Promise<boolean> {
    return this.#pendingChanges.waitUntilEmpty(timeoutMs);
  }

  /**
   * The number of changes by anyone, how many of them the host app has reported, and whether its
   * last report was about one of them.
   */
  get changes(): Pick<PendingChanges, "startedCount" | "reportedCount" | "wasLastReportExpected"> {
    return this.#pendingChanges;
  }

  /** Estimate of the time within which this host app reports a tap. */
  get hostDelayMs(): number {
    return this.#pendingChanges.hostDelayMs;
  }

  /** The host app's latest report about the field, for callers that can't wait for a read. */
  get latestContext(): KeyboardInputContext | null {
    return this.#focusedField.latestContext;
  }

  /** The `keyboardType` of the focused field; null until the host app has reported it. */
  get fieldType(): number | null {
    return this.#focusedField.fieldType;
  }

  /** Calls back when a password field gets the focus, and when the focused field becomes one. */
  onPasswordField(listener: (source: TypeSource) => void): Subscription {
    return this.#focusedField.addListener("onPasswordField", listener);
  }

  /**
   * Waits until the focus event of a field that was just read has arrived. Until then, a new type
   * in the result of a read may belong to another field.
   */
  async waitForFocusEvent(): Promise<void> {
    await promiseDelay(FOCUS_EVENT_DELAY_MS);
    // A busy device delivers the event late, but before the result of a later read.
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

  // Changes of the field. Call these methods within an edit.

  /** Replaces the composing text or the selection. Without either, inserts at the caret. */
  insertText(text: string): Promise<void> {
    return this.#changeField((host) => host.insertText(text));
  }

  /** Has the same effect as pressing backspace `count` times. */
  deleteBackward(count: number): Promise<void> {
    return this.#changeField((host) => host.deleteBackward(count));
  }

  /** Moves the caret by `offset` UTF-16 code units, toward the start of the text if negative. */
  adjustTextPosition(offset: number): Promise<void> {
    const movement = this.#changeField((host) => host.adjustTextPosition(offset));
    // Unlike the keyboard's other changes, the host app reports this one without announcing it.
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
    // Without an edit of its own, the change could get into the middle of another edit.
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

  /** The system has its own button for switching keyboards. */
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
