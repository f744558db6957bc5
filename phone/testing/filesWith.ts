import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

/** The files in a folder that hold this text, be it in pages of a database that are free again. */
export const filesWith = (folder: string, text: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((path) => readFileSync(path).includes(text));
