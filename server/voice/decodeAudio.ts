import { execFile } from "node:child_process";
import { RecogniserMissingError } from "./RecogniserPool";

export const SAMPLE_RATE = 16_000;

/** Longer recordings are rejected, except uploaded WAV files. */
export const MAX_RECORDING_SECONDS = 600;

const MAX_DECODED_BYTES = MAX_RECORDING_SECONDS * SAMPLE_RATE * 2;

/**
 * Decodes an Ogg Opus or WAV file. Returns null if the file can't be decoded, for example because
 * it is damaged or too long. Throws a `RecogniserMissingError` if the Opus decoder is not
 * installed.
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
      // Limit the output size, because a small file can contain hours of silence.
      { encoding: "buffer", maxBuffer: MAX_DECODED_BYTES + SAMPLE_RATE },
      (error, output) => {
        if (error?.code === "ENOENT") reject(new RecogniserMissingError());
        else resolve(error || output.length === 0 ? null : convertToSamples(output));
      },
    );
    // Ignore write errors, because the decoder may exit before it has read all of a damaged file.
    decoder.stdin?.on("error", () => {});
    decoder.stdin?.end(file);
  });
}

/**
 * Decodes a WAV file in the format that the apps record: mono, 16 bits, 16 kHz. Returns null for
 * other formats.
 */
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

/** Copies the bytes, because an `Int16Array` can't start at an odd byte offset. */
function convertToSamples(bytes: Buffer): Int16Array {
  const samples = new Int16Array(bytes.length >> 1);
  Buffer.from(samples.buffer).set(bytes.subarray(0, samples.length * 2));
  return samples;
}
