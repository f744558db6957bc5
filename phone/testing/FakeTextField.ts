import type { TextField, TextState } from "../core/HostField";

/** A host app's text field for Node tests. It needs no DOM. */
export class FakeTextField implements TextField {
  text = "";
  selectionStart = 0;
  selectionEnd = 0;
  /** How often the Return key has performed an action other than inserting a line break. */
  submitCount = 0;

  constructor(
    readonly appId = "com.example.notes",
    /** Not readonly, because host apps can change the type while the field has the focus. */
    public keyboardType = 0,
    readonly returnType = 0,
    readonly multiline = true,
  ) {}

  getState(): TextState {
    return {
      text: this.text,
      selectionStart: this.selectionStart,
      selectionEnd: this.selectionEnd,
    };
  }

  replace(start: number, end: number, text: string): void {
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    this.select(start + text.length, start + text.length);
  }

  select(start: number, end: number): void {
    this.selectionStart = start;
    this.selectionEnd = end;
  }

  submit(): void {
    this.submitCount++;
  }
}
