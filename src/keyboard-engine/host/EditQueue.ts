/** Whose change it is: a key or a finger's, or one of a dictated text. */
export type EditSource = "typing" | "dictation";

/** Lets one edit of the host's field run at a time, in the order in which they were asked for. */
export class EditQueue {
  #lastEdit: Promise<void> | null = null;
  #currentSource: EditSource | null = null;

  /** Of the edit that runs now. */
  get currentSource(): EditSource | null {
    return this.#currentSource;
  }

  /** With nothing waiting it begins at once, in the caller's own task. */
  enqueue<Result>(source: EditSource, performEdit: () => Promise<Result>): Promise<Result> {
    const startEdit = async () => {
      this.#currentSource = source;
      return performEdit();
    };
    const result = this.#lastEdit ? this.#lastEdit.then(startEdit) : startEdit();
    const finishEdit = () => {
      this.#currentSource = null;
      if (this.#lastEdit === finishedEdit) this.#lastEdit = null;
    };
    const finishedEdit = result.then(finishEdit, finishEdit);
    this.#lastEdit = finishedEdit;
    return result;
  }
}
