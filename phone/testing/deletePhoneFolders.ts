import { rmSync } from "node:fs";

/** The folders of the phones that the present test has started. */
export const phoneFolders: string[] = [];

/** Stands alone, so that a test without a phone loads none. */
export function deletePhoneFolders(): void {
  for (const folder of phoneFolders.splice(0)) rmSync(folder, { recursive: true, force: true });
}
