/** Whose change it is: a key or a finger's, or one of a dictated text. */
export type FieldAuthor = "typing" | "dictation";

/** Lets one edit of the host's field run at a time, in the order in which they were asked for. */
export class EditQueue {
  #last: Promise<void> | null = null;
  #author: FieldAuthor | null = null;

  /** Of the edit that runs now. */
  get author(): FieldAuthor | null {
    return this.#author;
  }

  /** With nothing waiting it begins at once, in the caller's own task. */
  run<Result>(author: FieldAuthor, edit: () => Promise<Result>): Promise<Result> {
    const begin = async () => {
      this.#author = author;
      return edit();
    };
    const result = this.#last ? this.#last.then(begin) : begin();
    const end = () => {
      this.#author = null;
      if (this.#last === ended) this.#last = null;
    };
    const ended = result.then(end, end);
    this.#last = ended;
    return result;
  }
}
