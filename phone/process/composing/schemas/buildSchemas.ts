import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createSession, processKey, readCandidates, selectSchema, start } from "../librime";
import { type Schema, schemaFiles } from "./Schema";
import { SHARED_FOLDER } from "./sources";

/** Makes the folder that librime reads. Written aside, and named when all is well. */
export function buildSchemas(folder: string, schemas: Schema[]): void {
  const aside = `${folder}-${process.pid}`;
  rmSync(aside, { recursive: true, force: true });
  mkdirSync(aside, { recursive: true });
  for (const schema of schemas) {
    for (const [name, text] of Object.entries(schemaFiles(schema))) {
      writeFileSync(`${aside}/${name}`, text);
    }
  }
  const list = schemas.map(({ id }) => `{schema: ${id}}`).join(", ");
  writeFileSync(`${aside}/default.custom.yaml`, `patch: {schema_list: [${list}]}\n`);
  start(SHARED_FOLDER, aside, true);
  for (const { id, probe } of schemas) if (probe) check(id, ...probe);
  // Another phone may have made it meanwhile, and read it already.
  if (existsSync(folder)) rmSync(aside, { recursive: true });
  else renameSync(aside, folder);
}

/** librime itself says nothing of a schema that it could not build. */
function check(id: string, keys: string, word: string): void {
  const session = createSession();
  selectSchema(session, id);
  for (const key of keys) processKey(session, key.charCodeAt(0), 0);
  const first = readCandidates(session, 0, 1)[0]?.text;
  if (first !== word) throw new Error(`${id}: ${keys} gives ${first}, not ${word}.`);
}
