import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import readBuildValues from "../../scripts/readBuildValues.cjs";

test("every build-time configuration value can be overridden by an environment variable", () => {
  const sourceCode = readFileSync("src/foundation/configConstants.ts", "utf8");
  const buildValueNames = [...sourceCode.matchAll(/getBuildValue\(\s*"(\w+)"/g)].map(
    ([, name]) => name as string,
  );
  expect(buildValueNames).toContain("API_PROJECT_HOST");
  // `readBuildValues` ignores environment variables that aren't listed in development.env.
  expect(buildValueNames.filter((name) => !(name in readBuildValues()))).toEqual([]);
});
