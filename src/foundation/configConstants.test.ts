import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import readBuildValues from "../../scripts/readBuildValues.cjs";

test("lets a release build set every build value that the apps read", () => {
  const sourceCode = readFileSync("src/foundation/configConstants.ts", "utf8");
  const buildValueNames = [...sourceCode.matchAll(/getBuildValue\(\s*"(\w+)"/g)].map(
    ([, name]) => name as string,
  );
  expect(buildValueNames).toContain("API_PROJECT_HOST");
  // `readBuildValues` uses only environment variables whose names are in development.env.
  expect(buildValueNames.filter((name) => !(name in readBuildValues()))).toEqual([]);
});
