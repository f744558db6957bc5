import { FileSystemModule } from "../native/FileSystemModule";
import { IS_IOS } from "../platformConstants";

/**
 * Joins all pieces that are non-empty strings, with one "/" between them. Double slashes are kept
 * after ":" and at the beginning of the path.
 */
export function joinPath(...pieces: unknown[]): string {
  return pieces
    .filter((piece) => typeof piece === "string" && piece !== "")
    .join("/")
    .replace(/([^:])\/{2,}/g, "$1/");
}

const { documents, temporary } = FileSystemModule.getConstants();

/** Contains one folder for each recording. */
export const DEFAULT_AUDIO_CACHE_DIR = joinPath(IS_IOS ? temporary : documents, "audio");
