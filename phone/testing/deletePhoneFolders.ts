import { rmSync } from "node:fs";

/** The data folders of the simulated phones that the current test has created. */
export const phoneFolders: string[] = [];

/**
 * Deletes the data folders. This function is in a file of its own, so that tests without a phone do
 * not load `TestPhone`.
 */
export function deletePhoneFolders(): void {
  for (const folder of phoneFolders.splice(0)) rmSync(folder, { recursive: true, force: true });
}
