import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

const listFiles = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));

/** The files in a folder that hold this text, be it in pages of a database that are free again. */
export const findFilesContaining = (folder: string, text: string): string[] =>
  listFiles(folder).filter((path) => readFileSync(path).includes(text));

/** All of them in one, to look for many texts. */
export const readFolder = (folder: string): Buffer =>
  Buffer.concat(listFiles(folder).map((path) => readFileSync(path)));
