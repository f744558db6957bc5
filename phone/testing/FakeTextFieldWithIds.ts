import { FakeTextField } from "./FakeTextField";

/** What an app may do to everything that is written into its field. */
export type Habit = "none" | "capitals" | "trims" | "shortens";

/** Of a field that shortens. */
export const MAX_LENGTH = 60;

let latest = 0;

/** A field in which each unit is known again, wherever it has moved. */
export class FakeTextFieldWithIds extends FakeTextField {
  /** One for each unit of the text. What is written anew gets new ones. */
  ids: number[] = [];

  constructor(
    appId?: string,
    readonly habit: Habit = "none",
    keyboardType?: number,
  ) {
    super(appId, keyboardType);
  }

  override replace(start: number, end: number, text: string): void {
    const room = MAX_LENGTH - this.text.length + end - start;
    const cut = this.habit === "shortens" ? text.slice(0, Math.max(0, room)) : text;
    // No half characters.
    const fitting = cut.replace(/[\ud800-\udbff]$/, "");
    super.replace(start, end, fitting);
    this.ids.splice(start, end - start, ...Array.from({ length: fitting.length }, () => ++latest));
    if (this.habit === "capitals") this.text = this.text.toUpperCase();
    if (this.habit === "trims") this.#trim();
  }

  #trim(): void {
    const start = this.text.length - this.text.trimStart().length;
    const end = this.text.trimEnd().length;
    this.ids = this.ids.slice(start, Math.max(start, end));
    this.text = this.text.trim();
    // An app puts the caret back by number.
    this.select(Math.min(this.start, this.text.length), Math.min(this.end, this.text.length));
  }
}
