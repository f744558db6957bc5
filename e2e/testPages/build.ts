import { resolve } from "node:path";
import { buildWeb } from "../../phone/build";

/**
 * Folder for a build of the simulator in which the main app has the test pages and the keyboard has
 * its debug panel.
 */
export const TEST_PAGES_BUILD_FOLDER = resolve(import.meta.dirname, "../../.build/testPages");

export async function buildTestPages(): Promise<void> {
  process.env.APP_DEBUG = "true";
  await buildWeb(TEST_PAGES_BUILD_FOLDER, resolve(import.meta.dirname, "main.ts"));
}

if (process.argv[1] === import.meta.filename) await buildTestPages();
