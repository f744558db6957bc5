import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { promisify } from "node:util";
import { schemaFolder } from "./schemas/schemaFolder";

const run = promisify(execFile);
let preparing: Promise<string> | undefined;

/** The folder of the schemas. They are made when they are not there yet, which takes seconds. */
export function prepareSchemas(): Promise<string> {
  preparing ??= prepare().catch((error) => {
    preparing = undefined;
    throw error;
  });
  return preparing;
}

async function prepare(): Promise<string> {
  const folder = schemaFolder();
  const program = resolve(import.meta.dirname, "schemas/makeSchemas.ts");
  if (!existsSync(folder)) await run(process.execPath, ["--import", "tsx", program]);
  return folder;
}
