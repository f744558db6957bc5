import { expect, test } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { joinPath } from "./paths";

test.each([
  [["/data/", "/audio"], "/data/audio"],
  [["", undefined, 7, "a", "", "b/"], "a/b/"],
  [["///a", "b"], "//a/b"],
  [["file://", "/data//x"], "file://data/x"],
  [["file:///data", "x"], "file://data/x"],
  [[], ""],
])('joins %j into the path "%s"', (pieces, path) => {
  expect(joinPath(...pieces)).toBe(path);
});

test("stores recordings in the app's documents folder on Android", async () => {
  const phone = new TestPhone();
  const { DEFAULT_AUDIO_CACHE_DIR } = await phone.loadInApp("keyboard", () => import("./paths"));
  expect(DEFAULT_AUDIO_CACHE_DIR).toBe(`${phone.folder}/documents/audio`);
});
