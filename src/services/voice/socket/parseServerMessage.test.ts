import { expect, it } from "vitest";
import { parseServerMessage } from "./parseServerMessage";

const result = { audio_id: "a1", refined_text: "Hello." };

it.each<[string, object, object]>([
  ["in the fields K and V", { K: "refine_completed", V: result }, { refine_completed: result }],
  [
    "in the fields data_key and data",
    { data_key: "refine_completed", data: result },
    { refine_completed: result },
  ],
  [
    "in data_key and data if K and V are empty",
    { K: "", V: {}, data_key: "refine_completed", data: result },
    { refine_completed: result },
  ],
  [
    "in K and V if data_key and data are invalid",
    { K: "refine_completed", V: result, data_key: 7, data: "none" },
    { refine_completed: result },
  ],
  [
    "without a transcript as an error",
    { K: "refine_completed", V: { audio_id: "a1", refined_text: null } },
    { error: { audio_id: "a1", code: expect.any(Number) } },
  ],
])("parses a transcription result %s", (_, frame, message) => {
  expect(parseServerMessage(JSON.stringify(frame)).message).toEqual(message);
});

it.each([
  ["is empty", {}],
  ["is a string", "Broken"],
  ["has invalid fields", { audio_id: 7, code: "x", detail: null }],
])("accepts an error message whose payload %s", (_, V) => {
  expect(parseServerMessage(JSON.stringify({ K: "error", V })).message).toEqual({ error: {} });
});

it.each([
  [
    "is a result without a transcript and an audio ID",
    { K: "refine_completed", V: { refined_text: null } },
  ],
  ["has an empty payload", { K: "refine_completed", V: {} }],
  ["has no type", { V: result }],
  ["has no payload", { K: "error", V: null }],
])("throws if a message from the server %s", (_, frame) => {
  expect(() => parseServerMessage(JSON.stringify(frame))).toThrow();
});

it("accepts a notification with valid Android content even if its iOS content is invalid", () => {
  const android = { display: { title: "Pause" } };
  const V = { android, ios: { display: "Pause" } };
  const { message } = parseServerMessage(JSON.stringify({ K: "important_notification", V }));
  expect(message.important_notification).toMatchObject({ android });
});
