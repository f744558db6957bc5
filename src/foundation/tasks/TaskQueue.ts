/** Runs asynchronous tasks one after another, in the order of the calls. */
export class TaskQueue {
  #lastTask: Promise<unknown> = Promise.resolve();

  /** Settles with the task's result or error. If a task fails, the next one still runs. */
  run<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#lastTask.then(task);
    this.#lastTask = result.catch(() => {});
    return result;
  }
}
