import { DEFAULT_SAMPLE_RATE, DEFAULT_SAMPLE_SIZE } from "../../../foundation/appConstants";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

/** In seconds: a shorter recording was a slip of the finger. */
export const SHORTEST_RECORDING = 0.5;

const WAV_HEADER = 44;
/** In bytes: an Ogg file's last page begins within so many of its end. */
const LARGEST_PAGE = 65_307;
const PAGE_MARK = [..."OggS"].map((letter) => letter.charCodeAt(0));
/** Where a page says how much sound there is up to its end, in 64 bits. */
const POSITION = 6;
/** Ogg counts Opus at this rate, whatever was recorded. */
const OGG_RATE = 48_000;

/** In seconds, of a whole recording, also of one that broke off; 0 when there is none. */
export async function recordingLength(path: string): Promise<number> {
  if (!(await FileSystemModule.exists(path))) return 0;
  const { size } = await FileSystemModule.stat(path);
  if (path.endsWith(".wav")) {
    return Math.max(0, size - WAV_HEADER) / (DEFAULT_SAMPLE_RATE * (DEFAULT_SAMPLE_SIZE / 8));
  }
  const start = Math.max(0, size - LARGEST_PAGE);
  return lengthAtLastPage(await FileSystemModule.read(path, start, size - start));
}

function lengthAtLastPage(bytes: Uint8Array): number {
  for (let at = bytes.length - POSITION - 8; at >= 0; at--) {
    if (!PAGE_MARK.every((letter, index) => bytes[at + index] === letter)) continue;
    const view = new DataView(bytes.buffer, bytes.byteOffset + at + POSITION, 8);
    return (view.getUint32(0, true) + view.getUint32(4, true) * 2 ** 32) / OGG_RATE;
  }
  return 0;
}
