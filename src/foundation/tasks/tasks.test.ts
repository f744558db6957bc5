import { expect, test, vi } from "vitest";
import { ConcurrentTaskScheduler } from "./ConcurrentTaskScheduler";
import { ThrottledTaskScheduler } from "./ThrottledTaskScheduler";

/** Creates tasks that record when they start, and that run until the test calls `finishTask`. */
function createControlledTasks() {
  const startedTasks: string[] = [];
  const resolvers: Record<string, () => void> = {};
  const createTask = (name: string) => () => {
    startedTasks.push(name);
    return new Promise<string>((resolve) => {
      resolvers[name] = () => resolve(`${name} is done`);
    });
  };
  return { startedTasks, createTask, finishTask: (name: string) => resolvers[name]?.() };
}

test("ThrottledTaskScheduler runs tasks one at a time and returns each caller its own result", async () => {
  const scheduler = new ThrottledTaskScheduler(0);
  const { startedTasks, createTask, finishTask } = createControlledTasks();
  const failingTask = scheduler.scheduleTask(() => Promise.reject(new Error("disk full")));
  const firstTask = scheduler.scheduleTask(createTask("first"));
  const secondTask = scheduler.scheduleTask(createTask("second"));

  await expect(failingTask).rejects.toThrow("disk full");
  await vi.waitFor(() => expect(startedTasks).toEqual(["first"]));
  finishTask("first");
  expect(await firstTask).toBe("first is done");
  // The scheduler is still pausing after the first task.
  const thirdTask = scheduler.scheduleTask(createTask("third"));
  expect(startedTasks).toEqual(["first"]);
  await vi.waitFor(() => expect(startedTasks).toEqual(["first", "second"]));
  finishTask("second");
  await secondTask;
  await vi.waitFor(() => expect(startedTasks).toEqual(["first", "second", "third"]));
  finishTask("third");
  await thirdTask;
  await vi.waitFor(() => expect(scheduler.isRunning).toBe(false));
});

test("ConcurrentTaskScheduler limits the number of concurrent tasks, and skips cancelled ones", async () => {
  const scheduler = new ConcurrentTaskScheduler(2);
  const { startedTasks, createTask, finishTask } = createControlledTasks();
  const scheduleTask = (name: string) => scheduler.scheduleTask(createTask(name), name);
  for (const name of ["a", "b", "c", "d", "e"]) scheduleTask(name);
  expect(startedTasks).toEqual(["a", "b"]);

  scheduler.cancelTask("c");
  finishTask("b");
  await vi.waitFor(() => expect(startedTasks).toEqual(["a", "b", "d"]));
  expect([..."abcde", "unknown"].filter((name) => scheduler.isCanceled(name))).toEqual([
    "b",
    "c",
    "unknown",
  ]);

  scheduler.cancelTask("a");
  expect(scheduler.isCanceled("a")).toBe(true);
  finishTask("a");
  await vi.waitFor(() => expect(startedTasks).toEqual(["a", "b", "d", "e"]));
});
