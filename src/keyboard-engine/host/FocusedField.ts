import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { isPasswordField } from "../../services/voice/keyboardInputContext";

/**
 * Number of recent reports to compare the field's text with after a focus event. One isn't enough,
 * because new reports may arrive while the keyboard reads the field.
 */
const MAX_RECENT_REPORTS = 3;

/**
 * How the keyboard learned the field's type: by reading the field, or from an event of the host
 * app.
 */
export type FieldTypeSource = "read" | "event";

/**
 * Detects whether a focus event is about a new text field. Host apps may send several focus events
 * for the same field, and the event doesn't identify the field, so the field's text is compared
 * with the last reports. Empty fields can't be told apart, so each one counts as a new field: text
 * must never be inserted into the wrong field.
 */
export class FocusedField extends EventEmitter<{
  /**
   * Emitted when a password field gets the focus, or when the focused field becomes a password
   * field.
   */
  onPasswordField: [source: FieldTypeSource];
}> {
  #focusCount = 0;
  /** The `focusId` of the first focus event for the current field. */
  #firstFocusId = 0;
  #recentReports: string[] = [];
  /** The host app's latest report about the field; null if there is none yet. */
  latestContext: KeyboardInputContext | null = null;
  /** The field's `keyboardType`; null until the host app has reported it. */
  fieldType: number | null = null;
  /**
   * Pending check of whether the latest focus event is about a new field. Null if no check is
   * running.
   */
  #pendingComparison: Promise<void> | null = null;

  constructor(private readonly readHostContext: () => Promise<KeyboardInputContext>) {
    super();
  }

  /**
   * Number of the latest focus event. Pass it to `hasLostFocus` later to check whether the same
   * field still has the focus.
   */
  get focusId(): number {
    return this.#focusCount;
  }

  async readContext(): Promise<KeyboardInputContext> {
    const { focusId, latestContext } = this;
    const context = await this.readHostContext();
    // Ignore the type if an event has arrived during the read, because the event is newer.
    const isCurrent = focusId === this.focusId && latestContext === this.latestContext;
    // A field that doesn't declare a type is an ordinary text field.
    if (isCurrent) this.updateFieldType({ keyboardType: context.keyboardType ?? 0 }, "read");
    return context;
  }

  handleReport(context: KeyboardInputContext): void {
    this.latestContext = context;
    this.updateFieldType(context);
    this.#recentReports = [...this.#recentReports, createContextFingerprint(context)].slice(
      -MAX_RECENT_REPORTS,
    );
  }

  handleFocus(): void {
    this.#focusCount++;
    this.latestContext = null;
    this.fieldType = null;
    const pendingComparison = this.#detectNewField().finally(() => {
      if (this.#pendingComparison === pendingComparison) this.#pendingComparison = null;
    });
    this.#pendingComparison = pendingComparison;
  }

  /** Stores the field's type if the report includes it. Some events don't. */
  updateFieldType({ keyboardType }: KeyboardInputContext, source: FieldTypeSource = "event"): void {
    if (keyboardType === undefined || keyboardType === this.fieldType) return;
    this.fieldType = keyboardType;
    if (isPasswordField({ keyboardType })) this.emit("onPasswordField", source);
  }

  /**
   * Returns whether another field has received the focus since the focus event with this number.
   * Returns a promise only while the latest focus event is still being checked.
   */
  hasLostFocus(focusId: number): boolean | Promise<boolean> {
    if (focusId === this.#focusCount) return false;
    return (
      this.#pendingComparison?.then(() => this.hasLostFocus(focusId)) ??
      focusId < this.#firstFocusId
    );
  }

  async #detectNewField(): Promise<void> {
    const context = await this.readContext().catch(() => null);
    // Read the field a second time. By then, all events that the host app sent before the first
    // result have arrived.
    await this.readContext().catch(() => null);
    if (
      !context ||
      hasNoText(context) ||
      !this.#recentReports.includes(createContextFingerprint(context))
    ) {
      this.#firstFocusId = this.#focusCount;
      this.#recentReports = [];
    }
    // Use the result only if no event has arrived in the meantime, because events are newer.
    if (context && !this.latestContext) this.handleReport(context);
  }
}

const hasNoText = ({ textBeforeCursor, selectedText, textAfterCursor }: KeyboardInputContext) =>
  !(textBeforeCursor || selectedText || textAfterCursor);

const createContextFingerprint = (context: KeyboardInputContext): string =>
  JSON.stringify([
    context.hostAppBundleId,
    context.keyboardType,
    context.returnType,
    context.textBeforeCursor,
    context.selectedText,
    context.textAfterCursor,
  ]);
