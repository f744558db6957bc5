import { FileSystemModule } from "../native/FileSystemModule";
import { IS_IOS } from "../platformConstants";

/**
 * Joins what is a text and not empty, with one "/" between two pieces. Two
 * slashes stay behind ":" and at the very start.
 */
export function joinPath(...pieces: unknown[]): string {
  return pieces
    .filter((piece) => typeof piece === "string" && piece !== "")
    .join("/")
    .replace(/([^:])\/{2,}/g, "$1/");
}

const { documents, temporary } = FileSystemModule.getConstants();

/** Every recording has a folder of its own in it. */
export const DEFAULT_AUDIO_CACHE_DIR = joinPath(IS_IOS ? temporary : documents, "audio");
