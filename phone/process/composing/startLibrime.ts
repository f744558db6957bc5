import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Composer } from "./Composer";
import { prepareSchemas } from "./prepareSchemas";
import { SYLLABLES_FILE } from "./schemas/nineKeys";
import { SHARED_FOLDER } from "./schemas/sources";

let starting: Promise<() => Composer> | undefined;

/** Answers how to begin a session; fails where there is no librime. */
export function startLibrime(): Promise<() => Composer> {
  starting ??= start().catch((error) => {
    starting = undefined;
    throw error;
  });
  return starting;
}

async function start(): Promise<() => Composer> {
  const folder = await prepareSchemas();
  // Loaded only now: a computer without the library has a phone all the same.
  const librime = await import("./librime");
  const { Composer } = await import("./Composer");
  librime.start(SHARED_FOLDER, folder);
  const syllables = readFileSync(resolve(folder, SYLLABLES_FILE), "utf8").split("\n");
  return () => new Composer(syllables);
}
