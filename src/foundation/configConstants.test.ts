import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import readBuildValues from "../../scripts/readBuildValues.cjs";

test("a release build can set whatever the apps read", () => {
  const sourceCode = readFileSync("src/foundation/configConstants.ts", "utf8");
  const buildValueNames = [...sourceCode.matchAll(/getBuildValue\(\s*"(\w+)"/g)].map(
    ([, name]) => name as string,
  );
  expect(buildValueNames).toContain("API_PROJECT_HOST");
  // The environment counts only for what the settings file names.
  expect(buildValueNames.filter((name) => !(name in readBuildValues()))).toEqual([]);
});
