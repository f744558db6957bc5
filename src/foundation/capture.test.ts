import { expect, test } from "vitest";
import { capture } from "./capture";

test("capture() calls the `before` hook, the method and the `after` hook in order, and returns the method's result", async () => {
  const steps: unknown[] = [];
  class Service {
    name = "service";
    double = capture(
      (self: Service, args: [number]) => steps.push("before", self.name, args),
      (_, result: number, args) => steps.push("after", result, args),
    )(async function (this: Service, value) {
      steps.push(this.name);
      return value * 2;
    });
  }
  steps.push(await new Service().double(4));
  expect(steps).toEqual(["before", "service", [4], "service", "after", 8, [4], 8]);
});
