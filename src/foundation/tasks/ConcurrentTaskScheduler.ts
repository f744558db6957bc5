import { reportFailure } from "../errorReporting";
import { uuidV4 } from "../uuid";
import { fireAndForget } from "./fireAndForget";

interface ScheduledTask {
  taskId: string;
  task: () => Promise<void>;
}

/** Starts tasks in their order, at most `concurrency` of them at the same time. */
export class ConcurrentTaskScheduler {
  pendingTasks: ScheduledTask[] = [];
  runningTasks: ScheduledTask[] = [];

  constructor(readonly concurrency = 1) {}

  /** Gives the task's id. Its result goes nowhere, its failure to the console. */
  scheduleTask(task: () => Promise<unknown>, taskId = uuidV4()): string {
    const runTask = async () => {
      try {
        await task();
      } catch (error) {
        reportFailure("Task failed", error);
      }
      removeTask(this.runningTasks, taskId);
      this.runQueue();
    };
    this.pendingTasks.push({ taskId, task: runTask });
    this.runQueue();
    return taskId;
  }

  /** Starts one task at most: it is called for each that comes and each that ends. */
  runQueue(): void {
    if (this.runningTasks.length >= this.concurrency) return;
    const nextTask = this.pendingTasks.shift();
    if (!nextTask) return;
    this.runningTasks.push(nextTask);
    fireAndForget(nextTask.task());
  }

  /** A pending task never starts; a running one goes on, but its place counts as free. */
  cancelTask(taskId: string): void {
    removeTask(this.pendingTasks, taskId);
    removeTask(this.runningTasks, taskId);
  }

  /** Also true for a task that has ended. */
  isCanceled(taskId: string): boolean {
    return ![...this.pendingTasks, ...this.runningTasks].some(
      (scheduledTask) => scheduledTask.taskId === taskId,
    );
  }
}

function removeTask(tasks: ScheduledTask[], taskId: string): void {
  const index = tasks.findIndex((scheduledTask) => scheduledTask.taskId === taskId);
  if (index >= 0) tasks.splice(index, 1);
}
