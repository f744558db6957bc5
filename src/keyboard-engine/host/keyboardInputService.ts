import { onNativeEvent } from "../../foundation/native/events";
import {
  type KeyboardServiceEvents,
  KeyboardServiceModule,
  type KeyboardServiceModuleSpec,
} from "../../foundation/native/KeyboardServiceModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { EditQueue, type FieldAuthor } from "./EditQueue";
import { FocusedField, type TypeSource } from "./FocusedField";
import { PendingChanges } from "./PendingChanges";

export type KeyboardInputEventName = keyof KeyboardServiceEvents;
type Handler<Name extends KeyboardInputEventName> = (payload: KeyboardServiceEvents[Name]) => void;

/** Nobody goes to the app and comes back to the keys within this time. */
const PAUSE = 250;
/** A read may show a field this long before the field's focus event arrives. */
const FOCUS_EVENT_DELAY_MS = 50;

interface Subscription {
  remove(): void;
}

/** For the typing surface alone, whose keys are pressed by raw touches. */
export const KeyboardInputEventEmitter = {
  addListener: <Name extends KeyboardInputEventName>(name: Name, handler: Handler<Name>) =>
    onNativeEvent(name, handler),
};

function bridge() {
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
  readonly #edits = new EditQueue();
  readonly #reports = new PendingChanges();
  readonly #fields = new FocusedField(async () => bridge().getInputContext());
  #isHidden = false;
  /** For which the edit is that runs now; null when it is for whichever is in front. */
  #touchedField: number | null = null;
  #editCount = 0;
  #touchedAt = 0;

  constructor() {
    onNativeEvent("onTextWillChange", (context) => {
      this.#reports.add();
      // A slow host reports the change itself much later.
      this.#fields.updateType(context);
    });
    onNativeEvent("onNativeTouchStart", () => this.#look());
    onNativeEvent("onTextDidChange", (context) => {
      this.#reports.resolveOldest();
      this.#fields.tell(context);
    });
    onNativeEvent("onKeyboardWillShow", () => {
      this.#isHidden = false;
      this.#reports.clear();
      this.#fields.announce();
    });
    onNativeEvent("onKeyboardWillHide", () => {
      this.#isHidden = true;
    });
  }

  /**
   * Some apps empty their field and say nothing of it, until somebody looks. Whoever
   * comes back from the app has a finger on the keyboard for longer than hosts take to
   * tell, so what it types finds the field as it is.
   */
  #look(): void {
    const since = performance.now() - this.#touchedAt;
    this.#touchedAt = performance.now();
    // With no field in use there is nothing to see.
    if (since >= PAUSE) this.getInputContext().catch(() => {});
  }

  /**
   * The edit that a touch causes. It is for the field in front at the touch: once
   * another one has come, nothing more of it is written.
   */
  async type(run: () => Promise<unknown>): Promise<void> {
    this.#editCount++;
    await this.retype(run);
  }

  /** The same for what was typed already, which makes it no other edit. */
  async retype(run: () => Promise<unknown>): Promise<void> {
    const field = this.#fields.number;
    await this.#edits.run("typing", async () => {
      const isLeft = this.#fields.isLeft(field);
      if (isLeft && (await isLeft)) return;
      this.#touchedField = field;
      try {
        await run();
      } catch (error) {
        // Once a field has gone it takes nothing more, were it back by now.
        if (!this.#isHidden && field === this.#fields.number) throw error;
      } finally {
        this.#touchedField = null;
      }
    });
  }

  /**
   * Everything that one touch or one text causes in the field. It begins at once
   * when no other edit runs, else when those before it are done: from within an
   * edit, never wait for another one.
   */
  edit<Result>(author: FieldAuthor, run: () => Promise<Result>): Promise<Result> {
    this.#editCount++;
    return this.#edits.run(author, run);
  }

  /** As the phone has told last. */
  get isHidden(): boolean {
    return this.#isHidden;
  }

  /** Each announcement of a field has a number; an app may announce the same one anew. */
  get focusId(): number {
    return this.#fields.number;
  }

  /** Whether another field has come to the front since that announcement. */
  async hasLostFocus(field: number): Promise<boolean> {
    return this.#fields.isLeft(field);
  }

  /** How many have been asked for. */
  get editCount(): number {
    return this.#editCount;
  }

  /** Whose edit runs now. The keyboard's actions are told of before their edit ends. */
  get author(): FieldAuthor | null {
    return this.#edits.author;
  }

  /**
   * Until then the host may show the text as it was before the last changes. False
   * when it has told nothing of them in so much time. Whoever could harm the text is
   * as patient as the slowest host needs.
   */
  waitForHost(patience?: number): Promise<boolean> {
    return this.#reports.waitUntilEmpty(patience);
  }

  /** How many changes anyone has made, of how many the host has told, and whether it did so last. */
  get changes(): Pick<PendingChanges, "startedCount" | "reportedCount" | "wasExpected"> {
    return this.#reports;
  }

  /** The time within which the host in front tells of a tap. */
  get hostDelayMs(): number {
    return this.#reports.pace;
  }

  /** The field as the host has described it last, for those who cannot wait. */
  get latestContext(): KeyboardInputContext | null {
    return this.#fields.latest;
  }

  /** The `keyboardType` of the field in front; null until the host has reported it. */
  get fieldType(): number | null {
    return this.#fields.type;
  }

  /** Calls back when a password field gets the focus, and when the field in front becomes one. */
  onPasswordField(listener: (source: TypeSource) => void): Subscription {
    return this.#fields.addListener("onPasswordField", listener);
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
    return this.#fields.read();
  }

  async getHostAppBundleId(): Promise<string> {
    return (await bridge().getHostAppBundleId()) ?? "";
  }

  async getSelectedText(): Promise<string> {
    return bridge().getSelectedText();
  }

  async getTextBeforeCursor(): Promise<string> {
    return bridge().getTextBeforeCursor();
  }

  async getTextAfterCursor(): Promise<string> {
    return bridge().getTextAfterCursor();
  }

  async getReturnType(): Promise<number> {
    return bridge().getReturnType();
  }

  async hasInputText(): Promise<boolean> {
    return bridge().hasInputText();
  }

  async hasDarkColorScheme(): Promise<boolean> {
    return bridge().hasDarkColorScheme();
  }

  // Changes, which belong into an edit

  /** Replaces the composing text or the selection, else inserts at the caret. */
  insertText(text: string): Promise<void> {
    return this.#change((host) => host.insertText(text));
  }

  /** Presses backspace so many times. */
  deleteBackward(count: number): Promise<void> {
    return this.#change((host) => host.deleteBackward(count));
  }

  /** Moves the caret by so many UTF-16 units, toward the start when negative. */
  adjustTextPosition(offset: number): Promise<void> {
    const moved = this.#change((host) => host.adjustTextPosition(offset));
    // The only change that no event tells of beforehand.
    this.#reports.add();
    return moved;
  }

  setMarkedText(text: string, caret: number, selected: number): Promise<void> {
    return this.#change((host) => host.setMarkedText(text, caret, selected));
  }

  unmarkText(): Promise<void> {
    return this.#change((host) => host.unmarkText());
  }

  performReturnAction(): Promise<void> {
    return this.#change((host) => host.performReturnAction());
  }

  #change(make: (host: KeyboardServiceModuleSpec) => Promise<void>): Promise<void> {
    // A change from outside would fall into whatever edit comes to run at that moment.
    if (!this.author) throw new Error("Change the host's field in keyboardInputService.edit().");
    const isLeft = this.#touchedField !== null && this.#fields.isLeft(this.#touchedField);
    return isLeft ? this.#changeUnless(isLeft, make) : make(bridge());
  }

  async #changeUnless(
    isLeft: true | Promise<boolean>,
    make: (host: KeyboardServiceModuleSpec) => Promise<void>,
  ): Promise<void> {
    if (await isLeft) throw new Error("The field that this was typed for has gone.");
    await make(bridge());
  }

  async openURL(address: string): Promise<void> {
    await bridge().openURL(address);
  }

  async isMainAppSuspended(): Promise<boolean> {
    return bridge().isMainAppSuspended();
  }

  async setNeedReinitialization(): Promise<void> {
    await bridge().setNeedReinitialization();
  }

  /** The phone has a control of its own for that. */
  async needsInputModeSwitchKey(): Promise<boolean> {
    return false;
  }

  addListener<Name extends KeyboardInputEventName>(
    name: Name,
    handler: Handler<Name>,
  ): Subscription {
    const native = onNativeEvent(name, handler);
    const listener = {
      name,
      handler,
      remove: () => {
        native.remove();
        this.#listeners.delete(listener);
      },
    };
    this.#listeners.add(listener);
    return listener;
  }

  removeListener<Name extends KeyboardInputEventName>(name: Name, handler: Handler<Name>): void {
    for (const listener of this.#listeners) {
      if (listener.name === name && listener.handler === handler) listener.remove();
    }
  }
}

export const keyboardInputService = new KeyboardInputService();
