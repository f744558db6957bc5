import { expect, test, vi } from "vitest";
import { EventEmitter } from "./EventEmitter";

const createEmitter = () => new EventEmitter<{ change: [value: number] }>();

test("emit() calls listeners synchronously, in the order in which they subscribed", () => {
  const emitter = createEmitter();
  const receivedValues: string[] = [];
  const firstListener = (value: number) => receivedValues.push(`a${value}`);
  emitter.addListener("change", firstListener);
  const secondSubscription = emitter.addListener("change", (value) =>
    receivedValues.push(`b${value}`),
  );
  emitter.once("change", (value) => receivedValues.push(`once${value}`));

  emitter.emit("change", 1);
  expect(receivedValues).toEqual(["a1", "b1", "once1"]);

  secondSubscription.remove();
  emitter.emit("change", 2);
  emitter.removeListener("change", firstListener);
  emitter.emit("change", 3);
  expect(receivedValues).toEqual(["a1", "b1", "once1", "a2"]);
});

test("emit() calls the remaining listeners even if one of them throws an error or is removed", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const emitter = createEmitter();
  const receivedValues: string[] = [];
  emitter.addListener("change", () => removedSubscription.remove());
  const removedSubscription = emitter.addListener("change", () => receivedValues.push("removed"));
  emitter.addListener("change", () => {
    throw new Error("broken");
  });
  emitter.addListener("change", () => receivedValues.push("last"));

  emitter.emit("change", 1);
  expect(receivedValues).toEqual(["last"]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
