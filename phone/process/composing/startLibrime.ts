import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { prepareSchemas } from "./prepareSchemas";
import type { RimeSession } from "./RimeSession";
import { SYLLABLES_FILE } from "./schemas/nineKeys";
import { RIME_DATA_FOLDER } from "./schemas/sources";

let startup: Promise<() => RimeSession> | undefined;

/**
 * Starts librime. Returns a function that creates a session. Rejects if librime can't be used, for
 * example because it is not installed.
 */
export function startLibrime(): Promise<() => RimeSession> {
  startup ??= loadLibrime().catch((error) => {
    startup = undefined;
    throw error;
  });
  return startup;
}

async function loadLibrime(): Promise<() => RimeSession> {
  const folder = await prepareSchemas();
  // Import these modules only here, so that the simulator also runs on computers without librime.
  const librime = await import("./librime");
  const { RimeSession } = await import("./RimeSession");
  librime.startEngine(RIME_DATA_FOLDER, folder);
  const syllables = readFileSync(resolve(folder, SYLLABLES_FILE), "utf8").split("\n");
  return () => new RimeSession(syllables);
}
