import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** A spoken sentence as a WAV file of 16000 samples a second. */
export function speak(text: string, voice = "slt"): Buffer {
  const folder = mkdtempSync(join(tmpdir(), "speech-"));
  try {
    const file = join(folder, "speech.wav");
    execFileSync("flite", ["-voice", voice, "-t", text, "-o", file]);
    return readFileSync(file);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

const HEADER = 44;
const BYTES_PER_SECOND = 32_000;

/** Cuts a WAV file into clips as the recorder does, in Opus like its own. */
export function cutIntoClips(wav: Buffer, seconds = 3): Buffer[] {
  const clips: Buffer[] = [];
  for (let at = HEADER; at < wav.length; at += seconds * BYTES_PER_SECOND) {
    clips.push(encode(wav.subarray(at, at + seconds * BYTES_PER_SECOND)));
  }
  return clips;
}

function encode(samples: Buffer): Buffer {
  const format = ["--quiet", "--raw", "--raw-rate", "16000", "--raw-chan", "1", "--bitrate", "16"];
  return execFileSync("opusenc", [...format, "-", "-"], { input: samples });
}
