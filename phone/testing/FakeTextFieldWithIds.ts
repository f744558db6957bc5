import { FakeTextField } from "./FakeTextField";

/** How the host app changes the text when the keyboard edits it. */
export type FieldBehavior = "none" | "capitals" | "trims" | "shortens";

/** The maximum length of a field with the behavior "shortens". */
export const MAX_FIELD_LENGTH = 60;

let lastId = 0;

/**
 * A text field that assigns an ID to every UTF-16 code unit, so that tests can recognize text that
 * has moved.
 */
export class FakeTextFieldWithIds extends FakeTextField {
  /** One ID for each code unit of the text. Inserted text gets new IDs. */
  characterIds: number[] = [];

  constructor(
    appId?: string,
    readonly behavior: FieldBehavior = "none",
    keyboardType?: number,
  ) {
    super(appId, keyboardType);
  }

  override replace(start: number, end: number, text: string): void {
    const availableLength = MAX_FIELD_LENGTH - this.text.length + end - start;
    const truncatedText =
      this.behavior === "shortens" ? text.slice(0, Math.max(0, availableLength)) : text;
    // Don't split a surrogate pair at the end.
    const fittingText = truncatedText.replace(/[\ud800-\udbff]$/, "");
    super.replace(start, end, fittingText);
    this.characterIds.splice(
      start,
      end - start,
      ...Array.from({ length: fittingText.length }, () => ++lastId),
    );
    if (this.behavior === "capitals") this.text = this.text.toUpperCase();
    if (this.behavior === "trims") this.#trimText();
  }

  #trimText(): void {
    const start = this.text.length - this.text.trimStart().length;
    const end = this.text.trimEnd().length;
    this.characterIds = this.characterIds.slice(start, Math.max(start, end));
    this.text = this.text.trim();
    // Like real host apps, restore the caret at its old offset, or at the end if the text has
    // become shorter.
    this.select(
      Math.min(this.selectionStart, this.text.length),
      Math.min(this.selectionEnd, this.text.length),
    );
  }
}
