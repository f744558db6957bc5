import { resolve } from "node:path";
import { buildWeb } from "../../phone/build";

/**
 * Folder for a build of the simulator with the test pages in the main app and the debug panel in
 * the keyboard.
 */
export const TEST_PAGES_BUILD_FOLDER = resolve(import.meta.dirname, "../../.build/testPages");

export async function buildTestPages(): Promise<void> {
  process.env.APP_DEBUG = "true";
  await buildWeb(TEST_PAGES_BUILD_FOLDER, resolve(import.meta.dirname, "main.ts"));
}

if (process.argv[1] === import.meta.filename) await buildTestPages();
