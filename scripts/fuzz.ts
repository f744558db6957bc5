/**
 * Runs one fuzz test at full length: `npm run fuzz -- NAME [--seed N] [--runs N] [--path P]`. If
 * the test fails, it prints the seed and the path that reproduce the failure.
 */
import { spawnSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { parseArgs } from "node:util";

const FILE_SUFFIX = ".fuzz.test.ts";
const stringOption = { type: "string" } as const;
const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { seed: stringOption, runs: stringOption, path: stringOption },
});
const [name] = positionals;
const fuzzTests = ["src", "phone", "server", "e2e"]
  .flatMap((folder) =>
    readdirSync(folder, { recursive: true }).map((path) => join(folder, `${path}`)),
  )
  .filter((path) => path.endsWith(FILE_SUFFIX));
const fuzzTest = fuzzTests.find((path) => basename(path, FILE_SUFFIX) === name);
if (!fuzzTest) {
  const names = fuzzTests.map((path) => basename(path, FILE_SUFFIX)).sort();
  if (name) console.error(`There is no fuzz test "${name}".`);
  console.error(`Choose one of: ${names.join(", ")}`);
  process.exit(1);
}

const seed = values.seed ?? String(Math.floor(Math.random() * 2 ** 31));
console.log(`Running ${name} with seed ${seed}`);
const { status } = spawnSync("npx", ["vitest", "run", fuzzTest], {
  stdio: "inherit",
  env: {
    ...process.env,
    FUZZ_SEED: seed,
    ...(values.runs && { FUZZ_RUNS: values.runs }),
    ...(values.path && { FUZZ_PATH: values.path }),
  },
});
process.exit(status ?? 1);
