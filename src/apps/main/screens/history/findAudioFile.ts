import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";

/** The compressed file first. */
const KINDS = ["ogg", "wav"];

/** Of a recording, whichever of its two files the path names; null when neither is there. */
export async function findAudioFile(path: string): Promise<{ path: string; kind: string } | null> {
  for (const kind of KINDS) {
    const file = path.replace(/\.(ogg|wav)$/, `.${kind}`);
    if (await FileSystemModule.exists(file)) return { path: file, kind };
  }
  return null;
}
