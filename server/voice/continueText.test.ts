import { expect, it } from "vitest";
import { continueText } from "./continueText";

it.each([
  ["", "Where is it?", "Where is it?"],
  ["Before Friday?", "Where is it?", " Where is it?"],
  ["Before Friday? ", "Where is it?", "Where is it?"],
  ["one\n", "Two", "Two"],
  ["He said “", "Where is it?", "Where is it?"],
  ["(", "Two", "Two"],
  ["谢谢。", "你好吗？", "你好吗？"],
  ["Hello.", "你好吗？", "你好吗？"],
  ["Hello.", "", ""],
])("%j goes on with %j", (before, text, written) => {
  expect(continueText(before, text)).toBe(written);
});
