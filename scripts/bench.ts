/**
 * Compares roads side by side in one run and prints ratios: absolute times
 * differ from machine to machine. `npm run bench -- NAME` runs one of them.
 */
import { readdirSync } from "node:fs";
import { resolve } from "node:path";
import { buildWeb } from "../phone/build";

process.env.NODE_ENV = "production";
await buildWeb();

const folder = resolve(import.meta.dirname, "../bench");
const wanted = process.argv[2];
for (const file of readdirSync(folder).sort()) {
  const [, name] = /^(.+)\.bench\.ts$/.exec(file) ?? [];
  if (!name || (wanted && wanted !== name)) continue;
  console.log(`\n${name}`);
  const { default: run } = await import(resolve(folder, file));
  await run();
}
process.exit(0);
