import { expect, test } from "vitest";
import { cacheable } from "./cacheable";

test("a call joins a running one with equal arguments and runs anew once that has settled", async () => {
  const answers: ((answer: string) => void)[] = [];
  const ask = cacheable((_: { id: number }) => new Promise<string>((done) => answers.push(done)));

  const first = ask({ id: 1 });
  const same = ask({ id: 1 });
  const other = ask({ id: 2 });
  expect(answers).toHaveLength(2);
  answers[0]?.("one");
  answers[1]?.("two");
  expect(await Promise.all([first, same, other])).toEqual(["one", "one", "two"]);

  ask({ id: 1 });
  expect(answers).toHaveLength(3);
});

test("a failure reaches all who joined and is forgotten", async () => {
  let runs = 0;
  const fail = cacheable(async () => {
    runs++;
    throw new Error("no server");
  });
  const outcomes = await Promise.allSettled([fail(), fail()]);
  expect(outcomes.map((outcome) => outcome.status)).toEqual(["rejected", "rejected"]);
  await expect(fail()).rejects.toThrow("no server");
  expect(runs).toBe(2);
});
