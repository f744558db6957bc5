/**
 * What an edit is for: "dictation" if it inserts, rewrites, undoes or redoes dictated text,
 * "typing" for all other edits.
 */
export type EditSource = "typing" | "dictation";

/** Runs the edits of the host app's text field one at a time, in the order of the calls. */
export class EditQueue {
  #lastEdit: Promise<void> | null = null;
  #currentSource: EditSource | null = null;

  /** Source of the running edit. Null if no edit is running. */
  get currentSource(): EditSource | null {
    return this.#currentSource;
  }

  /**
   * Runs an edit after all earlier edits have finished. If there are none, starts it synchronously.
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
