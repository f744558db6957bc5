import { DEFAULT_SAMPLE_RATE, DEFAULT_SAMPLE_SIZE } from "../../../foundation/appConstants";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

/** In seconds: a shorter recording was a slip of the finger. */
export const MIN_RECORDING_SECONDS = 0.5;

const WAV_HEADER_BYTES = 44;
/** In bytes: an Ogg file's last page begins within so many of its end. */
const MAX_OGG_PAGE_BYTES = 65_307;
const OGG_PAGE_SIGNATURE = [..."OggS"].map((letter) => letter.charCodeAt(0));
/** Where a page says how much sound there is up to its end, in 64 bits. */
const GRANULE_POSITION_OFFSET = 6;
/** Ogg counts Opus at this rate, whatever was recorded. */
const OGG_OPUS_SAMPLE_RATE = 48_000;

/** In seconds, of a whole recording, also of one that broke off; 0 when there is none. */
export async function readRecordingDuration(path: string): Promise<number> {
  if (!(await FileSystemModule.exists(path))) return 0;
  const { size } = await FileSystemModule.stat(path);
  if (path.endsWith(".wav")) {
    return Math.max(0, size - WAV_HEADER_BYTES) / (DEFAULT_SAMPLE_RATE * (DEFAULT_SAMPLE_SIZE / 8));
  }
  const start = Math.max(0, size - MAX_OGG_PAGE_BYTES);
  return readDurationFromLastPage(await FileSystemModule.read(path, start, size - start));
}

function readDurationFromLastPage(bytes: Uint8Array): number {
  for (let offset = bytes.length - GRANULE_POSITION_OFFSET - 8; offset >= 0; offset--) {
    if (!OGG_PAGE_SIGNATURE.every((letter, index) => bytes[offset + index] === letter)) continue;
    const view = new DataView(bytes.buffer, bytes.byteOffset + offset + GRANULE_POSITION_OFFSET, 8);
    return (view.getUint32(0, true) + view.getUint32(4, true) * 2 ** 32) / OGG_OPUS_SAMPLE_RATE;
  }
  return 0;
}
