import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { prepareSchemas } from "./prepareSchemas";
import type { RimeSession } from "./RimeSession";
import { SYLLABLES_FILE } from "./schemas/nineKeys";
import { RIME_DATA_FOLDER } from "./schemas/sources";

let startup: Promise<() => RimeSession> | undefined;

/** Answers how to begin a session; fails where there is no librime. */
export function startLibrime(): Promise<() => RimeSession> {
  startup ??= loadLibrime().catch((error) => {
    startup = undefined;
    throw error;
  });
  return startup;
}

async function loadLibrime(): Promise<() => RimeSession> {
  const folder = await prepareSchemas();
  // Loaded only now: a computer without the library has a phone all the same.
  const librime = await import("./librime");
  const { RimeSession } = await import("./RimeSession");
  librime.startEngine(RIME_DATA_FOLDER, folder);
  const syllables = readFileSync(resolve(folder, SYLLABLES_FILE), "utf8").split("\n");
  return () => new RimeSession(syllables);
}
