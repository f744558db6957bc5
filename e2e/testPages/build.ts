import { resolve } from "node:path";
import { buildWeb } from "../../phone/build";

/** A phone whose main app has the tests' own pages too, and the keyboard its aids for developers. */
export const TEST_PAGES_BUILD_FOLDER = resolve(import.meta.dirname, "../../.build/testPages");

export async function buildTestPages(): Promise<void> {
  process.env.APP_DEBUG = "true";
  await buildWeb(TEST_PAGES_BUILD_FOLDER, resolve(import.meta.dirname, "main.ts"));
}

if (process.argv[1] === import.meta.filename) await buildTestPages();
