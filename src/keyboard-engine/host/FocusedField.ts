import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { isPasswordField } from "../../services/voice/keyboardInputContext";

/** What the host has told last; an answer may overtake the event that tells the same. */
const MAX_RECENT_REPORTS = 3;

/** Where the host has reported a field's type. */
export type TypeSource = "read" | "event";

/**
 * Tells the fields that come to the front apart. An app may announce the same one
 * anew, and no event says so: the text that it shows does. Empty ones look all alike,
 * and count as others, since nothing may ever be written into the wrong one.
 */
export class FocusedField extends EventEmitter<{
  /** The host reports a password field: another one, or the same field with a new type. */
  onPasswordField: [source: TypeSource];
}> {
  #focusCount = 0;
  /** The number with which the one in front has come. */
  #firstFocusId = 0;
  #recentReports: string[] = [];
  /** As the host has described it last; null until it has. */
  latestContext: KeyboardInputContext | null = null;
  /** The field's `keyboardType`; null until the host has reported it. */
  fieldType: number | null = null;
  #pendingComparison: Promise<void> | null = null;

  constructor(private readonly readHostContext: () => Promise<KeyboardInputContext>) {
    super();
  }

  /** Of what is touched now. */
  get focusId(): number {
    return this.#focusCount;
  }

  async readContext(): Promise<KeyboardInputContext> {
    const { focusId, latestContext } = this;
    const context = await this.readHostContext();
    // Events that have come since say something newer.
    const isCurrent = focusId === this.focusId && latestContext === this.latestContext;
    // A field that declares no type is an ordinary one.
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

  /** Not every event has the type. */
  updateFieldType({ keyboardType }: KeyboardInputContext, source: TypeSource = "event"): void {
    if (keyboardType === undefined || keyboardType === this.fieldType) return;
    this.fieldType = keyboardType;
    if (isPasswordField({ keyboardType })) this.emit("onPasswordField", source);
  }

  /** Whether another field has come since. Known at once unless one comes right now. */
  hasLostFocus(focusId: number): boolean | Promise<boolean> {
    if (focusId === this.#focusCount) return false;
    return (
      this.#pendingComparison?.then(() => this.hasLostFocus(focusId)) ??
      focusId < this.#firstFocusId
    );
  }

  async #detectNewField(): Promise<void> {
    const context = await this.readContext().catch(() => null);
    // Whatever the host told before this answer is heard before the next one.
    await this.readContext().catch(() => null);
    if (
      !context ||
      hasNoText(context) ||
      !this.#recentReports.includes(createFingerprint(context))
    ) {
      this.#firstFocusId = this.#focusCount;
      this.#recentReports = [];
    }
    // Events that have come since say something newer.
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
