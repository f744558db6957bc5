import type { TextState, TextTarget } from "../core/HostField";

/** A host's text field without a page. */
export class FakeTextField implements TextTarget {
  text = "";
  start = 0;
  end = 0;
  /** How often the return key was used for what is not a line break. */
  submitted = 0;

  constructor(
    readonly appId = "com.example.notes",
    /** Apps may change it while the field has the focus. */
    public keyboardType = 0,
    readonly returnType = 0,
    readonly multiline = true,
  ) {}

  read(): TextState {
    return { text: this.text, start: this.start, end: this.end };
  }

  replace(start: number, end: number, text: string): void {
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    this.select(start + text.length, start + text.length);
  }

  select(start: number, end: number): void {
    this.start = start;
    this.end = end;
  }

  submit(): void {
    this.submitted++;
  }
}
