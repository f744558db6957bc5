/**
 * Compares roads side by side in one run and prints ratios: absolute times
 * differ from machine to machine. `npm run bench -- NAME` runs one of them, and
 * with `--short` each road is taken once.
 */
import { readdirSync } from "node:fs";
import { resolve } from "node:path";
import { buildWeb } from "../phone/build";
import buildValues from "./build-values.cjs";

process.env.NODE_ENV = "production";
// As the builds put them in.
Object.assign(globalThis, { BUILD_VALUES: buildValues() });
await buildWeb();

const folder = resolve(import.meta.dirname, "../bench");
const wanted = process.argv.slice(2).find((argument) => !argument.startsWith("--"));
for (const file of readdirSync(folder).sort()) {
  const [, name] = /^(.+)\.bench\.ts$/.exec(file) ?? [];
  if (!name || (wanted && wanted !== name)) continue;
  console.log(`\n${name}`);
  const { default: run } = await import(resolve(folder, file));
  await run();
}
process.exit(0);
