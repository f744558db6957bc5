import { execFile } from "node:child_process";
import { RecogniserMissingError } from "./RecogniserPool";

export const SAMPLE_RATE = 16_000;

/** The longest recording that is taken, in seconds. */
export const MAX_RECORDING_SECONDS = 600;

const MAX_DECODED_BYTES = MAX_RECORDING_SECONDS * SAMPLE_RATE * 2;

/**
 * The samples of an Ogg file with Opus or of a WAV file; null when it is neither, or broken.
 * Throws `RecogniserMissingError` when there is nothing to read Opus with.
 */
export async function decodeAudio(file: Buffer): Promise<Int16Array | null> {
  if (file.subarray(0, 4).toString("latin1") === "OggS") return decodeOpus(file);
  return file.subarray(0, 4).toString("latin1") === "RIFF" ? decodeWav(file) : null;
}

function decodeOpus(file: Buffer): Promise<Int16Array | null> {
  return new Promise((resolve, reject) => {
    const decoder = execFile(
      "opusdec",
      ["--quiet", "--rate", String(SAMPLE_RATE), "-", "-"],
      // A small file can hold hours of silence.
      { encoding: "buffer", maxBuffer: MAX_DECODED_BYTES + SAMPLE_RATE },
      (error, output) => {
        if (error?.code === "ENOENT") reject(new RecogniserMissingError());
        else resolve(error || output.length === 0 ? null : convertToSamples(output));
      },
    );
    // It may end before it has read a broken file whole.
    decoder.stdin?.on("error", () => {});
    decoder.stdin?.end(file);
  });
}

/** Only what the apps record: one channel, 16 bits, 16000 samples a second. */
function decodeWav(file: Buffer): Int16Array | null {
  let isSupported = false;
  for (let offset = 12; offset + 8 <= file.length; ) {
    const chunkId = file.toString("latin1", offset, offset + 4);
    const size = file.readUInt32LE(offset + 4);
    const content = file.subarray(offset + 8, offset + 8 + size);
    if (chunkId === "fmt " && content.length >= 16) {
      isSupported =
        content.readUInt16LE(0) === 1 &&
        content.readUInt16LE(2) === 1 &&
        content.readUInt32LE(4) === SAMPLE_RATE &&
        content.readUInt16LE(14) === 16;
    }
    if (chunkId === "data") return isSupported ? convertToSamples(content) : null;
    offset += 8 + size + (size % 2);
  }
  return null;
}

/** A copy, since samples have to begin at an even address. */
function convertToSamples(bytes: Buffer): Int16Array {
  const samples = new Int16Array(bytes.length >> 1);
  Buffer.from(samples.buffer).set(bytes.subarray(0, samples.length * 2));
  return samples;
}
