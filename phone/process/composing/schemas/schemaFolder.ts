import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync } from "node:fs";
import { resolve } from "node:path";
import { ENGLISH_COUNTS, ENGLISH_WORDS, JAPANESE_WORDS, SHARED_FOLDER } from "./sources";

/** Where the finished schemas are. A change of what they are made from makes another folder. */
export function schemaFolder(): string {
  const digest = createHash("sha256");
  const here = import.meta.dirname;
  for (const name of readdirSync(here).sort()) digest.update(readFileSync(resolve(here, name)));
  const shared = readdirSync(SHARED_FOLDER).map((name) => `${SHARED_FOLDER}/${name}`);
  for (const path of [...shared.sort(), ENGLISH_COUNTS, ENGLISH_WORDS, JAPANESE_WORDS]) {
    digest.update(`${path} ${statSync(path).size}\n`);
  }
  return resolve(".build/composing", digest.digest("hex").slice(0, 16));
}
