import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync } from "node:fs";
import { resolve } from "node:path";
import {
  ENGLISH_WORD_FREQUENCIES_FILE,
  ENGLISH_WORDS_FILE,
  JAPANESE_WORDS_FILE,
  RIME_DATA_FOLDER,
} from "./sources";

/**
 * Returns the folder for the built schemas. Its name is a hash of the sources, so that changed
 * sources get a new folder. Installed dictionaries are hashed only by size.
 */
export function getSchemaFolder(): string {
  const digest = createHash("sha256");
  const sourceFolder = import.meta.dirname;
  for (const name of readdirSync(sourceFolder).sort())
    digest.update(readFileSync(resolve(sourceFolder, name)));
  const sharedFiles = readdirSync(RIME_DATA_FOLDER).map((name) => `${RIME_DATA_FOLDER}/${name}`);
  for (const path of [
    ...sharedFiles.sort(),
    ENGLISH_WORD_FREQUENCIES_FILE,
    ENGLISH_WORDS_FILE,
    JAPANESE_WORDS_FILE,
  ]) {
    digest.update(`${path} ${statSync(path).size}\n`);
  }
  return resolve(".build/composing", digest.digest("hex").slice(0, 16));
}
