import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { promisify } from "node:util";
import { getSchemaFolder } from "./schemas/getSchemaFolder";

const execFileAsync = promisify(execFile);
let preparation: Promise<string> | undefined;

/**
 * Returns the folder with the built schemas. If it doesn't exist, builds the schemas first, which
 * takes several seconds.
 */
export function prepareSchemas(): Promise<string> {
  preparation ??= buildMissingSchemas().catch((error) => {
    preparation = undefined;
    throw error;
  });
  return preparation;
}

async function buildMissingSchemas(): Promise<string> {
  const folder = getSchemaFolder();
  const script = resolve(import.meta.dirname, "schemas/makeSchemas.ts");
  if (!existsSync(folder)) await execFileAsync(process.execPath, ["--import", "tsx", script]);
  return folder;
}
