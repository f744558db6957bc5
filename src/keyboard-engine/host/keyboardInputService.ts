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

/** Nobody goes to the app and comes back to the keys within this time. */
const FIELD_REFRESH_PAUSE_MS = 250;
/** A read may show a field this long before the field's focus event arrives. */
const FOCUS_EVENT_DELAY_MS = 50;

interface Subscription {
  remove(): void;
}

/** For the typing surface alone, whose keys are pressed by raw touches. */
export const KeyboardInputEventEmitter = {
  addListener: <Name extends KeyboardInputEventName>(name: Name, handler: EventHandler<Name>) =>
    onNativeEvent(name, handler),
};

function requireKeyboardModule() {
  if (!KeyboardServiceModule) throw new Error("Only the keyboard can reach the host's field.");
  return KeyboardServiceModule;
}

/**
 * The keyboard's only way to the field it writes into, and the field's one
 * owner: README.md beside this file says how to change it. Any operation may
 * reject, and the host reports a change only some time after it.
 */
export class KeyboardInputService {
  readonly #listeners = new Set<Subscription & { name: string; handler: unknown }>();
  readonly #editQueue = new EditQueue();
  readonly #pendingChanges = new PendingChanges();
  readonly #focusedField = new FocusedField(async () => requireKeyboardModule().getInputContext());
  #isKeyboardHidden = false;
  /** For which the edit is that runs now; null when it is for whichever is in front. */
  #editFocusId: number | null = null;
  #editCount = 0;
  #lastTouchTime = 0;

  constructor() {
    onNativeEvent("onTextWillChange", (context) => {
      this.#pendingChanges.add();
      // A slow host reports the change itself much later.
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
   * Some apps empty their field and say nothing of it, until somebody looks. Whoever
   * comes back from the app has a finger on the keyboard for longer than hosts take to
   * tell, so what it types finds the field as it is.
   */
  #refreshAfterPause(): void {
    const elapsedMs = performance.now() - this.#lastTouchTime;
    this.#lastTouchTime = performance.now();
    // With no field in use there is nothing to see.
    if (elapsedMs >= FIELD_REFRESH_PAUSE_MS) this.getInputContext().catch(() => {});
  }

  /**
   * The edit that a touch causes. It is for the field in front at the touch: once
   * another one has come, nothing more of it is written.
   */
  async typeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    this.#editCount++;
    await this.retypeInFocusedField(performEdit);
  }

  /** The same for what was typed already, which makes it no other edit. */
  async retypeInFocusedField(performEdit: () => Promise<unknown>): Promise<void> {
    const focusId = this.#focusedField.focusId;
    await this.#editQueue.enqueue("typing", async () => {
      const hasLostFocus = this.#focusedField.hasLostFocus(focusId);
      if (hasLostFocus && (await hasLostFocus)) return;
      this.#editFocusId = focusId;
      try {
        await performEdit();
      } catch (error) {
        // Once a field has gone it takes nothing more, were it back by now.
        if (!this.#isKeyboardHidden && focusId === this.#focusedField.focusId) throw error;
      } finally {
        this.#editFocusId = null;
      }
    });
  }

  /**
   * Everything that one touch or one text causes in the field. It begins at once
   * when no other edit runs, else when those before it are done: from within an
   * edit, never wait for another one.
   */
  edit<Result>(source: EditSource, performEdit: () => Promise<Result>): Promise<Result> {
    this.#editCount++;
    return this.#editQueue.enqueue(source, performEdit);
  }

  /** As the phone has told last. */
  get isKeyboardHidden(): boolean {
    return this.#isKeyboardHidden;
  }

  /** Each announcement of a field has a number; an app may announce the same one anew. */
  get focusId(): number {
    return this.#focusedField.focusId;
  }

  /** Whether another field has come to the front since that announcement. */
  async hasLostFocus(focusId: number): Promise<boolean> {
    return this.#focusedField.hasLostFocus(focusId);
  }

  /** How many have been asked for. */
  get editCount(): number {
    return this.#editCount;
  }

  /** Whose edit runs now. The keyboard's actions are told of before their edit ends. */
  get currentEditSource(): EditSource | null {
    return this.#editQueue.currentSource;
  }

  /**
   * Until then the host may show the text as it was before the last changes. False
   * when it has told nothing of them in so much time. Whoever could harm the text is
   * as patient as the slowest host needs.
   */
  waitForHost(timeoutMs?: number): Promise<boolean> {
    return this.#pendingChanges.waitUntilEmpty(timeoutMs);
  }

  /** How many changes anyone has made, of how many the host has told, and whether it did so last. */
  get changes(): Pick<PendingChanges, "startedCount" | "reportedCount" | "wasLastReportExpected"> {
    return this.#pendingChanges;
  }

  /** The time within which the host in front tells of a tap. */
  get hostDelayMs(): number {
    return this.#pendingChanges.hostDelayMs;
  }

  /** The field as the host has described it last, for those who cannot wait. */
  get latestContext(): KeyboardInputContext | null {
    return this.#focusedField.latestContext;
  }

  /** The `keyboardType` of the field in front; null until the host has reported it. */
  get fieldType(): number | null {
    return this.#focusedField.fieldType;
  }

  /** Calls back when a password field gets the focus, and when the field in front becomes one. */
  onPasswordField(listener: (source: TypeSource) => void): Subscription {
    return this.#focusedField.addListener("onPasswordField", listener);
  }

  /**
   * Resolves when the focus event of a field that was just read has arrived. Until then, a new
   * type in a read may belong to another field.
   */
  async waitForFocusEvent(): Promise<void> {
    await promiseDelay(FOCUS_EVENT_DELAY_MS);
    // A busy phone delivers the event late, but before the result of a later read.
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

  // Changes, which belong into an edit

  /** Replaces the composing text or the selection, else inserts at the caret. */
  insertText(text: string): Promise<void> {
    return this.#changeField((host) => host.insertText(text));
  }

  /** Presses backspace so many times. */
  deleteBackward(count: number): Promise<void> {
    return this.#changeField((host) => host.deleteBackward(count));
  }

  /** Moves the caret by so many UTF-16 units, toward the start when negative. */
  adjustTextPosition(offset: number): Promise<void> {
    const movement = this.#changeField((host) => host.adjustTextPosition(offset));
    // The only change that no event tells of beforehand.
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
    // A change from outside would fall into whatever edit comes to run at that moment.
    if (!this.currentEditSource)
      throw new Error("Change the host's field in keyboardInputService.edit().");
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
    if (await hasLostFocus) throw new Error("The field that this was typed for has gone.");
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

  /** The phone has a control of its own for that. */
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
