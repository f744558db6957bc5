import { FileSystemModule } from "../native/FileSystemModule";
import { IS_IOS } from "../platformConstants";

/**
 * Joins path segments with a single "/". Ignores segments that are empty or not strings. Double
 * slashes are kept only after ":" and at the beginning of the path.
 */
export function joinPath(...pieces: unknown[]): string {
  return pieces
    .filter((piece) => typeof piece === "string" && piece !== "")
    .join("/")
    .replace(/([^:])\/{2,}/g, "$1/");
}

const { documents, temporary } = FileSystemModule.getConstants();

/** Folder for recordings. Each recording has its own subfolder. */
export const DEFAULT_AUDIO_CACHE_DIR = joinPath(IS_IOS ? temporary : documents, "audio");
