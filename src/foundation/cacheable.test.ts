import { expect, test } from "vitest";
import { cacheable } from "./cacheable";

test("cacheable() deduplicates concurrent calls with equal arguments", async () => {
  const resolvers: ((result: string) => void)[] = [];
  const fetchItem = cacheable(
    (_: { id: number }) => new Promise<string>((resolve) => resolvers.push(resolve)),
  );

  const firstCall = fetchItem({ id: 1 });
  const equalCall = fetchItem({ id: 1 });
  const differentCall = fetchItem({ id: 2 });
  expect(resolvers).toHaveLength(2);
  resolvers[0]?.("one");
  resolvers[1]?.("two");
  expect(await Promise.all([firstCall, equalCall, differentCall])).toEqual(["one", "one", "two"]);

  fetchItem({ id: 1 });
  expect(resolvers).toHaveLength(3);
});

test("cacheable() rejects all concurrent callers if the shared call fails, but doesn't cache the error", async () => {
  let callCount = 0;
  const failingOperation = cacheable(async () => {
    callCount++;
    throw new Error("no server");
  });
  const results = await Promise.allSettled([failingOperation(), failingOperation()]);
  expect(results.map((result) => result.status)).toEqual(["rejected", "rejected"]);
  await expect(failingOperation()).rejects.toThrow("no server");
  expect(callCount).toBe(2);
});
