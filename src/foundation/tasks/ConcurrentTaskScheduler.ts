import { reportFailure } from "../errorReporting";
import { uuidV4 } from "../uuid";
import { fireAndForget } from "./fireAndForget";

interface Entry {
  taskId: string;
  task: () => Promise<void>;
}

/** Starts tasks in their order, at most `concurrency` of them at the same time. */
export class ConcurrentTaskScheduler {
  pendingTasks: Entry[] = [];
  runningTasks: Entry[] = [];

  constructor(readonly concurrency = 1) {}

  /** Gives the task's id. Its result goes nowhere, its failure to the console. */
  scheduleTask(task: () => Promise<unknown>, taskId = uuidV4()): string {
    const run = async () => {
      try {
        await task();
      } catch (error) {
        reportFailure("Task failed", error);
      }
      removeFirst(this.runningTasks, taskId);
      this.runQueue();
    };
    this.pendingTasks.push({ taskId, task: run });
    this.runQueue();
    return taskId;
  }

  /** Starts one task at most: it is called for each that comes and each that ends. */
  runQueue(): void {
    if (this.runningTasks.length >= this.concurrency) return;
    const next = this.pendingTasks.shift();
    if (!next) return;
    this.runningTasks.push(next);
    fireAndForget(next.task());
  }

  /** A pending task never starts; a running one goes on, but its place counts as free. */
  cancelTask(taskId: string): void {
    removeFirst(this.pendingTasks, taskId);
    removeFirst(this.runningTasks, taskId);
  }

  /** Also true for a task that has ended. */
  isCanceled(taskId: string): boolean {
    return ![...this.pendingTasks, ...this.runningTasks].some((entry) => entry.taskId === taskId);
  }
}

function removeFirst(entries: Entry[], taskId: string): void {
  const index = entries.findIndex((entry) => entry.taskId === taskId);
  if (index >= 0) entries.splice(index, 1);
}
