import { execFileSync } from "node:child_process";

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
