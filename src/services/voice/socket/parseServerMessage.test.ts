import { expect, it } from "vitest";
import { parseServerMessage } from "./parseServerMessage";

const result = { audio_id: "a1", refined_text: "Hello." };

it.each<[string, object, object]>([
  ["under new names", { K: "refine_completed", V: result }, { refine_completed: result }],
  ["under old names", { data_key: "refine_completed", data: result }, { refine_completed: result }],
  [
    "beside empty ones",
    { K: "", V: {}, data_key: "refine_completed", data: result },
    { refine_completed: result },
  ],
  [
    "beside odd ones",
    { K: "refine_completed", V: result, data_key: 7, data: "none" },
    { refine_completed: result },
  ],
  [
    "without its text",
    { K: "refine_completed", V: { audio_id: "a1", refined_text: null } },
    { error: { audio_id: "a1", code: expect.any(Number) } },
  ],
])("reads a result %s", (_, frame, message) => {
  expect(parseServerMessage(JSON.stringify(frame)).message).toEqual(message);
});

it.each([
  ["of itself", {}],
  ["but a word", "Broken"],
  ["that can be read", { audio_id: 7, code: "x", detail: null }],
])("hears of a failure that says nothing %s", (_, V) => {
  expect(parseServerMessage(JSON.stringify({ K: "error", V })).message).toEqual({ error: {} });
});

it.each([
  ["names no recording", { K: "refine_completed", V: { refined_text: null } }],
  ["is empty", { K: "refine_completed", V: {} }],
  ["has no kind", { V: result }],
  ["has nothing to say", { K: "error", V: null }],
])("refuses a message that %s", (_, frame) => {
  expect(() => parseServerMessage(JSON.stringify(frame))).toThrow();
});

it("reads this phone's part of a message whose other part is odd", () => {
  const android = { display: { title: "Pause" } };
  const V = { android, ios: { display: "Pause" } };
  const { message } = parseServerMessage(JSON.stringify({ K: "important_notification", V }));
  expect(message.important_notification).toMatchObject({ android });
});
