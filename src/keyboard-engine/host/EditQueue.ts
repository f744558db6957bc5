/** The cause of an edit: typing on the keys, or a dictated text, including its undo and redo. */
export type EditSource = "typing" | "dictation";

/** Runs the edits of the host app's text field one at a time, in the order of the calls. */
export class EditQueue {
  #lastEdit: Promise<void> | null = null;
  #currentSource: EditSource | null = null;

  /** The cause of the running edit; null if none is running. */
  get currentSource(): EditSource | null {
    return this.#currentSource;
  }

  /**
   * Runs the edit after all earlier ones. If there are none, it starts before this call returns.
   */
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
