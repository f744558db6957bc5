import { DEFAULT_SAMPLE_RATE, DEFAULT_SAMPLE_SIZE } from "../../../foundation/appConstants";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";

/** Recordings up to this length are treated as accidental taps and deleted. */
export const MIN_RECORDING_SECONDS = 0.5;

const WAV_HEADER_BYTES = 44;
/**
 * The maximum size of an Ogg page. Reading this many bytes from the end of a file always includes
 * the whole last page.
 */
const MAX_OGG_PAGE_BYTES = 65_307;
const OGG_PAGE_SIGNATURE = [..."OggS"].map((letter) => letter.charCodeAt(0));
/**
 * The offset of the granule position in an Ogg page. This 64-bit number counts the audio samples up
 * to the end of the page.
 */
const GRANULE_POSITION_OFFSET = 6;
/**
 * Ogg files with Opus audio always count samples at 48 kHz, regardless of the recording's sample
 * rate.
 */
const OGG_OPUS_SAMPLE_RATE = 48_000;

/**
 * Returns the duration of a full recording in seconds, or 0 if the file is missing or contains no
 * audio. Also works if the recorder was interrupted before it could finish the file.
 */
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
