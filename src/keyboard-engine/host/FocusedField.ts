import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { isPasswordField } from "../../services/voice/keyboardInputContext";

/**
 * Number of reports to compare the result of a read with. While the read is pending, newer reports
 * than the matching one may arrive.
 */
const MAX_RECENT_REPORTS = 3;

/** How the host app has reported a field's type: in the result of a read, or in an event. */
export type TypeSource = "read" | "event";

/**
 * Detects whether a focus event is for another text field. Apps may announce the same field again,
 * and the event doesn't identify the field, so its text is compared with the last reports. Empty
 * fields all look the same, so they count as different fields: text must never be inserted into the
 * wrong one.
 */
export class FocusedField extends EventEmitter<{
  /**
   * The host app reports a password field: either another field, or the same one with a new type.
   */
  onPasswordField: [source: TypeSource];
}> {
  #focusCount = 0;
  /** The `focusId` of the first focus event for the current field. */
  #firstFocusId = 0;
  #recentReports: string[] = [];
  /** The host app's latest report about the field; null if there is none yet. */
  latestContext: KeyboardInputContext | null = null;
  /** The field's `keyboardType`; null until the host app has reported it. */
  fieldType: number | null = null;
  /** Resolves when it is known whether the latest focus event is for another field. */
  #pendingComparison: Promise<void> | null = null;

  constructor(private readonly readHostContext: () => Promise<KeyboardInputContext>) {
    super();
  }

  /** Number of the latest focus event. It identifies the field that a touch is for. */
  get focusId(): number {
    return this.#focusCount;
  }

  async readContext(): Promise<KeyboardInputContext> {
    const { focusId, latestContext } = this;
    const context = await this.readHostContext();
    // Events that arrived during the read are newer than its result.
    const isCurrent = focusId === this.focusId && latestContext === this.latestContext;
    // A field without a declared type is an ordinary text field.
    if (isCurrent) this.updateFieldType({ keyboardType: context.keyboardType ?? 0 }, "read");
    return context;
  }

  handleReport(context: KeyboardInputContext): void {
    this.latestContext = context;
    this.updateFieldType(context);
    this.#recentReports = [...this.#recentReports, createFingerprint(context)].slice(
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

  /** Does nothing if the report doesn't include the type, as in some events. */
  updateFieldType({ keyboardType }: KeyboardInputContext, source: TypeSource = "event"): void {
    if (keyboardType === undefined || keyboardType === this.fieldType) return;
    this.fieldType = keyboardType;
    if (isPasswordField({ keyboardType })) this.emit("onPasswordField", source);
  }

  /**
   * Whether another field has received the focus since the focus event with this number. The result
   * is a promise only while the latest focus event is still being evaluated.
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
    // After another read, all events that the host app sent before this result have arrived.
    await this.readContext().catch(() => null);
    if (
      !context ||
      hasNoText(context) ||
      !this.#recentReports.includes(createFingerprint(context))
    ) {
      this.#firstFocusId = this.#focusCount;
      this.#recentReports = [];
    }
    // Events that arrived during the read are newer than its result.
    if (context && !this.latestContext) this.handleReport(context);
  }
}

const hasNoText = ({ textBeforeCursor, selectedText, textAfterCursor }: KeyboardInputContext) =>
  !(textBeforeCursor || selectedText || textAfterCursor);

const createFingerprint = (context: KeyboardInputContext): string =>
  JSON.stringify([
    context.hostAppBundleId,
    context.keyboardType,
    context.returnType,
    context.textBeforeCursor,
    context.selectedText,
    context.textAfterCursor,
  ]);
