/**
 * Compares scenarios side by side in one run and prints ratios: absolute times
 * differ from machine to machine. `npm run bench -- NAME` runs one of them, and
 * with `--short` each scenario is taken once.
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
  console.error(`There is no bench "${requestedName}". There are: ${benchNames.join(", ")}`);
  process.exit(1);
}

process.env.NODE_ENV = "production";
// As the builds put them in.
Object.assign(globalThis, { BUILD_VALUES: readBuildValues() });
await buildWeb();

for (const name of requestedName ? [requestedName] : benchNames) {
  console.log(`\n${name}`);
  const { default: runBenchmark } = await import(resolve(benchFolder, `${name}${FILE_SUFFIX}`));
  await runBenchmark();
}
process.exit(0);
