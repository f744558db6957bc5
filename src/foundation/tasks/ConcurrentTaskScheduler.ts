import { reportFailure } from "../errorReporting";
import { uuidV4 } from "../uuid";
import { fireAndForget } from "./fireAndForget";

interface ScheduledTask {
  taskId: string;
  task: () => Promise<void>;
}

/** Starts tasks in order, at most `concurrency` of them at the same time. */
export class ConcurrentTaskScheduler {
  pendingTasks: ScheduledTask[] = [];
  runningTasks: ScheduledTask[] = [];

  constructor(readonly concurrency = 1) {}

  /** Returns the ID of the task. The task's result is ignored, and its errors are reported. */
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

  /**
   * Starts one task at most, because this function is called for every task that is added or ends.
   */
  runQueue(): void {
    if (this.runningTasks.length >= this.concurrency) return;
    const nextTask = this.pendingTasks.shift();
    if (!nextTask) return;
    this.runningTasks.push(nextTask);
    fireAndForget(nextTask.task());
  }

  /**
   * Removes a task from the queue. A running task continues, but another one may start in its
   * place.
   */
  cancelTask(taskId: string): void {
    removeTask(this.pendingTasks, taskId);
    removeTask(this.runningTasks, taskId);
  }

  /** Also returns true for a task that has ended. */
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
