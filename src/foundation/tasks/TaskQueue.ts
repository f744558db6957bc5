/** Runs asynchronous tasks one after another, in the order of the calls. */
export class TaskQueue {
  #lastTask: Promise<unknown> = Promise.resolve();

  /** Settles as the task does; a task that fails does not hold up the next one. */
  run<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#lastTask.then(task);
    this.#lastTask = result.catch(() => {});
    return result;
  }
}
