import { execFile } from "node:child_process";
import { RecogniserMissing } from "./Recogniser";

export const SAMPLE_RATE = 16_000;

/** The longest recording that is taken, in seconds. */
export const LONGEST_RECORDING = 600;

const MOST_BYTES = LONGEST_RECORDING * SAMPLE_RATE * 2;

/**
 * The samples of an Ogg file with Opus or of a WAV file; null when it is neither, or broken.
 * Throws `RecogniserMissing` when there is nothing to read Opus with.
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
      { encoding: "buffer", maxBuffer: MOST_BYTES + SAMPLE_RATE },
      (error, output) => {
        if (error?.code === "ENOENT") reject(new RecogniserMissing());
        else resolve(error || output.length === 0 ? null : samplesIn(output));
      },
    );
    // It may end before it has read a broken file whole.
    decoder.stdin?.on("error", () => {});
    decoder.stdin?.end(file);
  });
}

/** Only what the apps record: one channel, 16 bits, 16000 samples a second. */
function decodeWav(file: Buffer): Int16Array | null {
  let isOurs = false;
  for (let at = 12; at + 8 <= file.length; ) {
    const name = file.toString("latin1", at, at + 4);
    const size = file.readUInt32LE(at + 4);
    const content = file.subarray(at + 8, at + 8 + size);
    if (name === "fmt " && content.length >= 16) {
      isOurs =
        content.readUInt16LE(0) === 1 &&
        content.readUInt16LE(2) === 1 &&
        content.readUInt32LE(4) === SAMPLE_RATE &&
        content.readUInt16LE(14) === 16;
    }
    if (name === "data") return isOurs ? samplesIn(content) : null;
    at += 8 + size + (size % 2);
  }
  return null;
}

/** A copy, since samples have to begin at an even address. */
function samplesIn(bytes: Buffer): Int16Array {
  const samples = new Int16Array(bytes.length >> 1);
  Buffer.from(samples.buffer).set(bytes.subarray(0, samples.length * 2));
  return samples;
}
