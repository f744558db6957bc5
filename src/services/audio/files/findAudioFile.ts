import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

export interface AudioFile {
  path: string;
  kind: "ogg" | "wav";
}

/**
 * Finds the file with the full recording, whether `path` names its Ogg or its WAV file. Prefers the
 * Ogg file, because its upload takes a tenth of the time.
 */
export async function findAudioFile(path: string): Promise<AudioFile | null> {
  for (const kind of ["ogg", "wav"] as const) {
    const filePath = path.replace(/\.(ogg|wav)$/, `.${kind}`);
    // A file that can't be accessed counts as missing.
    if (await FileSystemModule.exists(filePath).catch(() => false)) return { path: filePath, kind };
  }
  return null;
}
