import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

type Voice = "slt" | "rms";

/** Returns synthesized speech as 16-bit mono samples at 16 kHz. */
export const synthesizeSpeech = (text: string, voice?: Voice): Int16Array =>
  readWavSamples(synthesizeSpeechFile(text, voice));

/** Returns synthesized speech as a WAV file. */
export function synthesizeSpeechFile(text: string, voice: Voice = "slt"): Buffer {
  const folder = mkdtempSync(join(tmpdir(), "speech-"));
  const file = join(folder, "speech.wav");
  try {
    execFileSync("flite", ["-voice", voice, "-t", text, "-o", file]);
    return readFileSync(file);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Returns the samples of a WAV file. The file must contain 16-bit mono audio at 16 kHz. */
export function readWavSamples(wav: Buffer): Int16Array {
  const dataStart = wav.indexOf("data") + 8;
  const bytes = Uint8Array.from(
    wav.subarray(dataStart, dataStart + wav.readUInt32LE(dataStart - 4)),
  );
  return new Int16Array(bytes.buffer, 0, bytes.length >> 1);
}

/**
 * Decodes an Opus file with `opusdec`, so that the test does not depend on the simulator's own Opus
 * code.
 */
export function decodeOpus(file: string): Int16Array {
  const options = { maxBuffer: 2 ** 28 };
  const bytes = execFileSync("opusdec", ["--quiet", "--rate", "16000", file, "-"], options);
  return new Int16Array(Uint8Array.from(bytes).buffer);
}
