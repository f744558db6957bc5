import { resolve } from "node:path";
import { buildWeb } from "../../phone/build";

/** A phone whose main app has the tests' own pages too, and the keyboard its aids for developers. */
export const CONTACT_SHEET_FOLDER = resolve(import.meta.dirname, "../../.build/contactSheet");

export async function buildContactSheet(): Promise<void> {
  process.env.APP_DEBUG = "true";
  await buildWeb(CONTACT_SHEET_FOLDER, resolve(import.meta.dirname, "main.ts"));
}

if (process.argv[1] === import.meta.filename) await buildContactSheet();
