import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createSession, processKey, readCandidates, selectSchema, startEngine } from "../librime";
import { createSchemaFiles, type RimeSchema } from "./RimeSchema";
import { RIME_DATA_FOLDER } from "./sources";

/** Builds the folder that librime reads, under a temporary name until all schemas work. */
export function buildSchemas(folder: string, schemas: RimeSchema[]): void {
  const temporaryFolder = `${folder}-${process.pid}`;
  rmSync(temporaryFolder, { recursive: true, force: true });
  mkdirSync(temporaryFolder, { recursive: true });
  for (const schema of schemas) {
    for (const [name, text] of Object.entries(createSchemaFiles(schema))) {
      writeFileSync(`${temporaryFolder}/${name}`, text);
    }
  }
  const schemaList = schemas.map(({ id }) => `{schema: ${id}}`).join(", ");
  writeFileSync(
    `${temporaryFolder}/default.custom.yaml`,
    `patch: {schema_list: [${schemaList}]}\n`,
  );
  startEngine(RIME_DATA_FOLDER, temporaryFolder, true);
  for (const { id, probe } of schemas) if (probe) verifySchema(id, ...probe);
  // Don't replace the folder if another simulator has built it in the meantime, because that
  // simulator may already be using it.
  if (existsSync(folder)) rmSync(temporaryFolder, { recursive: true });
  else renameSync(temporaryFolder, folder);
}

/**
 * Throws if a schema doesn't produce its test word. This check is necessary because librime reports
 * no error for a schema that it could not build.
 */
function verifySchema(id: string, keys: string, expectedWord: string): void {
  const session = createSession();
  selectSchema(session, id);
  for (const key of keys) processKey(session, key.charCodeAt(0), 0);
  const firstWord = readCandidates(session, 0, 1)[0]?.text;
  if (firstWord !== expectedWord)
    throw new Error(
      `The schema ${id} does not work: "${keys}" produces "${firstWord}" instead of "${expectedWord}".`,
    );
}
