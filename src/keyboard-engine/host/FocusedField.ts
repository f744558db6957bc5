import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { isPasswordField } from "../../services/voice/keyboardInputContext";

/** What the host has told last; an answer may overtake the event that tells the same. */
const REMEMBERED = 3;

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
  #announced = 0;
  /** The number with which the one in front has come. */
  #since = 0;
  #told: string[] = [];
  /** As the host has described it last; null until it has. */
  latest: KeyboardInputContext | null = null;
  /** The field's `keyboardType`; null until the host has reported it. */
  type: number | null = null;
  #comparison: Promise<void> | null = null;

  constructor(private readonly readHost: () => Promise<KeyboardInputContext>) {
    super();
  }

  /** Of what is touched now. */
  get number(): number {
    return this.#announced;
  }

  async read(): Promise<KeyboardInputContext> {
    const { number, latest } = this;
    const context = await this.readHost();
    // Events that have come since say something newer.
    const isCurrent = number === this.number && latest === this.latest;
    // A field that declares no type is an ordinary one.
    if (isCurrent) this.updateType({ keyboardType: context.keyboardType ?? 0 }, "read");
    return context;
  }

  tell(context: KeyboardInputContext): void {
    this.latest = context;
    this.updateType(context);
    this.#told = [...this.#told, describe(context)].slice(-REMEMBERED);
  }

  announce(): void {
    this.#announced++;
    this.latest = null;
    this.type = null;
    const comparison = this.#compare().finally(() => {
      if (this.#comparison === comparison) this.#comparison = null;
    });
    this.#comparison = comparison;
  }

  /** Not every event has the type. */
  updateType({ keyboardType }: KeyboardInputContext, source: TypeSource = "event"): void {
    if (keyboardType === undefined || keyboardType === this.type) return;
    this.type = keyboardType;
    if (isPasswordField({ keyboardType })) this.emit("onPasswordField", source);
  }

  /** Whether another field has come since. Known at once unless one comes right now. */
  isLeft(number: number): boolean | Promise<boolean> {
    if (number === this.#announced) return false;
    return this.#comparison?.then(() => this.isLeft(number)) ?? number < this.#since;
  }

  async #compare(): Promise<void> {
    const shown = await this.read().catch(() => null);
    // Whatever the host told before this answer is heard before the next one.
    await this.read().catch(() => null);
    if (!shown || isEmpty(shown) || !this.#told.includes(describe(shown))) {
      this.#since = this.#announced;
      this.#told = [];
    }
    // Events that have come since say something newer.
    if (shown && !this.latest) this.tell(shown);
  }
}

const isEmpty = ({ textBeforeCursor, selectedText, textAfterCursor }: KeyboardInputContext) =>
  !(textBeforeCursor || selectedText || textAfterCursor);

const describe = (context: KeyboardInputContext): string =>
  JSON.stringify([
    context.hostAppBundleId,
    context.keyboardType,
    context.returnType,
    context.textBeforeCursor,
    context.selectedText,
    context.textAfterCursor,
  ]);
