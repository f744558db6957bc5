import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

const listFiles = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));

/**
 * Returns the files in a folder that contain this text. Also finds text that remains in a database
 * file after its row was deleted.
 */
export const findFilesContaining = (folder: string, text: string): string[] =>
  listFiles(folder).filter((path) => readFileSync(path).includes(text));

/**
 * Returns the contents of all files in a folder as one buffer, so that a test can search it for
 * many strings.
 */
export const readFolderContents = (folder: string): Buffer =>
  Buffer.concat(listFiles(folder).map((path) => readFileSync(path)));
