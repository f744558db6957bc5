import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import buildValues from "../../scripts/build-values.cjs";

test("a release build can set whatever the apps read", () => {
  const code = readFileSync("src/foundation/configConstants.ts", "utf8");
  const names = [...code.matchAll(/setting\(\s*"(\w+)"/g)].map(([, name]) => name as string);
  expect(names).toContain("API_PROJECT_HOST");
  // The environment counts only for what the settings file names.
  expect(names.filter((name) => !(name in buildValues()))).toEqual([]);
});
