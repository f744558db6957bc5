import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

export interface AudioFile {
  path: string;
  kind: "ogg" | "wav";
}

/**
 * Finds the audio file of a full recording. `path` may end in ".ogg" or ".wav". If both files
 * exist, returns the Ogg file, because it uploads ten times faster.
 */
export async function findAudioFile(path: string): Promise<AudioFile | null> {
  for (const kind of ["ogg", "wav"] as const) {
    const filePath = path.replace(/\.(ogg|wav)$/, `.${kind}`);
    // Treat a file that can't be accessed as missing.
    if (await FileSystemModule.exists(filePath).catch(() => false)) return { path: filePath, kind };
  }
  return null;
}
