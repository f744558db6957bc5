/**
 * Runs all benchmarks, or only one with `npm run bench -- NAME`. With `--short`, most scenarios run
 * only once. Most results are printed next to a limit or as a multiple of a baseline from the same
 * run, because absolute times differ from machine to machine.
 */
import { readdirSync } from "node:fs";
import { basename, resolve } from "node:path";
import { buildWeb } from "../phone/build";
import readBuildValues from "./readBuildValues.cjs";

const FILE_SUFFIX = ".bench.ts";
const benchFolder = resolve(import.meta.dirname, "../bench");
const benchFiles = readdirSync(benchFolder).filter((file) => file.endsWith(FILE_SUFFIX));
const benchNames = benchFiles.map((file) => basename(file, FILE_SUFFIX)).sort();
const requestedName = process.argv.slice(2).find((argument) => !argument.startsWith("--"));
if (requestedName && !benchNames.includes(requestedName)) {
  console.error(
    `There is no benchmark "${requestedName}". Choose one of: ${benchNames.join(", ")}`,
  );
  process.exit(1);
}

process.env.NODE_ENV = "production";
// Defines the build values, because some benchmarks import the apps' code directly. In a build, the
// bundler inserts these values.
Object.assign(globalThis, { BUILD_VALUES: readBuildValues() });
await buildWeb();

for (const name of requestedName ? [requestedName] : benchNames) {
  console.log(`\n${name}`);
  const { default: runBenchmark } = await import(resolve(benchFolder, `${name}${FILE_SUFFIX}`));
  await runBenchmark();
}
process.exit(0);
