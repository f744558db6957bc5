import { rmSync } from "node:fs";

/** The data folders of the simulated phones that the current test has created. */
export const phoneFolders: string[] = [];

/**
 * Deletes the data folders of the current test. In a separate file, so that tests without a
 * simulated phone don't load `TestPhone`.
 */
export function deletePhoneFolders(): void {
  for (const folder of phoneFolders.splice(0)) rmSync(folder, { recursive: true, force: true });
}
