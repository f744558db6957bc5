import { expect, test, vi } from "vitest";
import { EventEmitter } from "./EventEmitter";

const makeEmitter = () => new EventEmitter<{ change: [value: number] }>();

test("listeners hear an event at once, in their order, until they are taken off", () => {
  const emitter = makeEmitter();
  const heard: string[] = [];
  const a = (value: number) => heard.push(`a${value}`);
  emitter.addListener("change", a);
  const b = emitter.addListener("change", (value) => heard.push(`b${value}`));
  emitter.once("change", (value) => heard.push(`once${value}`));

  emitter.emit("change", 1);
  expect(heard).toEqual(["a1", "b1", "once1"]);

  b.remove();
  emitter.emit("change", 2);
  emitter.removeListener("change", a);
  emitter.emit("change", 3);
  expect(heard).toEqual(["a1", "b1", "once1", "a2"]);
});

test("a listener that fails, or takes another off, leaves the rest as they should be", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const emitter = makeEmitter();
  const heard: string[] = [];
  emitter.addListener("change", () => removed.remove());
  const removed = emitter.addListener("change", () => heard.push("removed"));
  emitter.addListener("change", () => {
    throw new Error("broken");
  });
  emitter.addListener("change", () => heard.push("last"));

  emitter.emit("change", 1);
  expect(heard).toEqual(["last"]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
