/**
 * Compares roads side by side in one run and prints ratios: absolute times
 * differ from machine to machine. `npm run bench -- NAME` runs one of them, and
 * with `--short` each road is taken once.
 */
import { readdirSync } from "node:fs";
import { basename, resolve } from "node:path";
import { buildWeb } from "../phone/build";
import buildValues from "./build-values.cjs";

const ENDING = ".bench.ts";
const folder = resolve(import.meta.dirname, "../bench");
const files = readdirSync(folder).filter((file) => file.endsWith(ENDING));
const names = files.map((file) => basename(file, ENDING)).sort();
const wanted = process.argv.slice(2).find((argument) => !argument.startsWith("--"));
if (wanted && !names.includes(wanted)) {
  console.error(`There is no bench "${wanted}". There are: ${names.join(", ")}`);
  process.exit(1);
}

process.env.NODE_ENV = "production";
// As the builds put them in.
Object.assign(globalThis, { BUILD_VALUES: buildValues() });
await buildWeb();

for (const name of wanted ? [wanted] : names) {
  console.log(`\n${name}`);
  const { default: run } = await import(resolve(folder, `${name}${ENDING}`));
  await run();
}
process.exit(0);
