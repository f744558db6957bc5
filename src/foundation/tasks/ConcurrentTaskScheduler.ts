import { reportFailure } from "../errorReporting";
import { uuidV4 } from "../uuid";
import { fireAndForget } from "./fireAndForget";

interface ScheduledTask {
  taskId: string;
  task: () => Promise<void>;
}

/** Starts tasks in order, and runs at most `concurrency` of them at the same time. */
export class ConcurrentTaskScheduler {
  pendingTasks: ScheduledTask[] = [];
  runningTasks: ScheduledTask[] = [];

  constructor(readonly concurrency = 1) {}

  /**
   * Adds a task to the queue and returns its ID. The task's result is ignored, and errors are
   * reported.
   */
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
   * Starts the next task if the limit allows it. Called each time a task is added or ends, so it
   * never has to start more than one.
   */
  runQueue(): void {
    if (this.runningTasks.length >= this.concurrency) return;
    const nextTask = this.pendingTasks.shift();
    if (!nextTask) return;
    this.runningTasks.push(nextTask);
    fireAndForget(nextTask.task());
  }

  /**
   * Removes a task from the queue. If the task is already running, it continues, but no longer
   * counts towards the limit.
   */
  cancelTask(taskId: string): void {
    removeTask(this.pendingTasks, taskId);
    removeTask(this.runningTasks, taskId);
  }

  /**
   * Whether the task is neither queued nor running. Also true for tasks that have ended normally.
   */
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
