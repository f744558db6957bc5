import { FakeTextField } from "./FakeTextField";

/** What an app may do to everything that is written into its field. */
export type FieldBehavior = "none" | "capitals" | "trims" | "shortens";

/** Of a field that shortens. */
export const MAX_FIELD_LENGTH = 60;

let lastId = 0;

/** A field in which each unit is known again, wherever it has moved. */
export class FakeTextFieldWithIds extends FakeTextField {
  /** One for each unit of the text. What is written anew gets new ones. */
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
    // No half characters.
    const fittingText = truncatedText.replace(/[\ud800-\udbff]$/, "");
    super.replace(start, end, fittingText);
    this.characterIds.splice(
      start,
      end - start,
      ...Array.from({ length: fittingText.length }, () => ++lastId),
    );
    if (this.behavior === "capitals") this.text = this.text.toUpperCase();
    if (this.behavior === "trims") this.#trim();
  }

  #trim(): void {
    const start = this.text.length - this.text.trimStart().length;
    const end = this.text.trimEnd().length;
    this.characterIds = this.characterIds.slice(start, Math.max(start, end));
    this.text = this.text.trim();
    // An app puts the caret back by number.
    this.select(
      Math.min(this.selectionStart, this.text.length),
      Math.min(this.selectionEnd, this.text.length),
    );
  }
}
