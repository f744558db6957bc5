import { expect, test, vi } from "vitest";
import { ConcurrentTaskScheduler } from "./ConcurrentTaskScheduler";
import { ThrottledTaskScheduler } from "./ThrottledTaskScheduler";

/** Tasks that note when they start and end when they are told to. */
function makeTasks() {
  const started: string[] = [];
  const ends: Record<string, () => void> = {};
  const task = (name: string) => () => {
    started.push(name);
    return new Promise<string>((resolve) => {
      ends[name] = () => resolve(`${name} is done`);
    });
  };
  return { started, task, end: (name: string) => ends[name]?.() };
}

test("throttled: one at a time in their order, each answer to its own caller", async () => {
  const scheduler = new ThrottledTaskScheduler(0);
  const { started, task, end } = makeTasks();
  const failing = scheduler.scheduleTask(() => Promise.reject(new Error("disk full")));
  const first = scheduler.scheduleTask(task("first"));
  const second = scheduler.scheduleTask(task("second"));

  await expect(failing).rejects.toThrow("disk full");
  await vi.waitFor(() => expect(started).toEqual(["first"]));
  end("first");
  expect(await first).toBe("first is done");
  // Within the pause: it joins the same run.
  const third = scheduler.scheduleTask(task("third"));
  expect(started).toEqual(["first"]);
  await vi.waitFor(() => expect(started).toEqual(["first", "second"]));
  end("second");
  await second;
  await vi.waitFor(() => expect(started).toEqual(["first", "second", "third"]));
  end("third");
  await third;
  await vi.waitFor(() => expect(scheduler.isRunning).toBe(false));
});

test("concurrent: as many at once as allowed, and a cancelled task frees its place", async () => {
  const scheduler = new ConcurrentTaskScheduler(2);
  const { started, task, end } = makeTasks();
  const schedule = (name: string) => scheduler.scheduleTask(task(name), name);
  for (const name of ["a", "b", "c", "d", "e"]) schedule(name);
  expect(started).toEqual(["a", "b"]);

  scheduler.cancelTask("c");
  end("b");
  await vi.waitFor(() => expect(started).toEqual(["a", "b", "d"]));
  expect([..."abcde", "unknown"].filter((name) => scheduler.isCanceled(name))).toEqual([
    "b",
    "c",
    "unknown",
  ]);

  scheduler.cancelTask("a");
  expect(scheduler.isCanceled("a")).toBe(true);
  end("a");
  await vi.waitFor(() => expect(started).toEqual(["a", "b", "d", "e"]));
});
