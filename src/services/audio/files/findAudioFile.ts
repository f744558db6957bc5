import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

export interface AudioFile {
  path: string;
  kind: "ogg" | "wav";
}

/**
 * The whole sound of a recording, whichever of its two files the path names: the
 * compressed one when it is there, since it takes a tenth of the time to send.
 */
export async function findAudioFile(path: string): Promise<AudioFile | null> {
  for (const kind of ["ogg", "wav"] as const) {
    const filePath = path.replace(/\.(ogg|wav)$/, `.${kind}`);
    // A path that the phone refuses to look at has no sound either.
    if (await FileSystemModule.exists(filePath).catch(() => false)) return { path: filePath, kind };
  }
  return null;
}
